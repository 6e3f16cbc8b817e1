import { fieldsOf, isText, isUuid } from '@/domain/base/shapes';
import type { PairState } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { storeAction } from '@/server/functions/incoming/actionShapes';
import { referenceTo, uploadedPath } from '@/server/functions/mediaReferences';
import type { Operation } from '@/server/functions/operation';
import { planChange, storeChange, withPair } from '@/server/functions/pairs/changePair';
import {
  completeAction,
  type IncomingAction,
  readAction,
  refuseAgeing,
  refuseHiding,
} from '@/server/functions/pairs/incomingAction';
import { tryOutcome } from '@/server/functions/pairs/outcome';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { addressed, refuseForOthers, refuseRevival } from '@/server/functions/pairs/people/addressees';
import { noting } from '@/server/functions/pairs/people/deeds';
import { checkSize } from '@/server/functions/pairs/state/pairSize';
import { Missing } from '@/server/functions/pairs/state/reading';
import { isRefusal, NOT_UNIQUE } from '@/server/functions/pairs/state/revisions';
import { areShown } from '@/server/functions/pairs/state/shownFiles';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Services, Statement } from '@/server/functions/services';
import { readRequest, snapshot } from '@/server/functions/snapshot';
import type { StoreAction } from '@/store/actions';
import { sharedNoteSource } from '@/store/notes/sharedNotes';
import { inOtherSlots } from '@/store/otherSlots';
import { reducer } from '@/store/reducer';
import { saveProfile } from './profile';
import { withOwnPair } from './state';

/** Carries out one action of a phone. It is idempotent: however often an `operationId` comes, it is carried out once. */
export const action: Operation<'action'> = (call) => {
  const { services, body } = call;
  const operationId = readOperationId(body.operationId);
  readRequest(body);
  const work = async (_: Account, turn: PairTurn) => {
    const after = await carryOutOnce(services, turn, operationId, body.action);
    return snapshot(services, after.account, after, body);
  };
  return withOwnPair(call, work, namesIn(body.action));
};

/**
 * Carries out what somebody has said in a pair in which they aren't any more. It only arrives if they are with the same
 * person again, or in a pair that this person has left.
 */
export const pastAction: Operation<'past_action'> = async ({ services, caller, body }) => {
  const operationId = readOperationId(body.operationId);
  if (!isUuid(body.pairId)) throw new Refusal('INVALID_REQUEST');
  const said = storeAction(body.action);
  if (said.type !== 'MESSAGE' && said.type !== 'VOICE_SEND') throw new Refusal('PAIR_CHANGED');
  if (await isApplied(services.database, caller.id, operationId)) return {};
  await withPair(services, caller.id, async (_, turn) => {
    if (!said.to || turn?.membership.companion !== said.to) throw new Refusal('PAIR_CHANGED');
    // In this pair, "me" and "partner" may have changed places.
    const isSame = said.message.from === turn.membership.slot;
    await carryOutOnce(services, turn, operationId, isSame ? said : inOtherSlots(said));
  });
  return {};
};

async function carryOutOnce(
  services: Services,
  turn: PairTurn,
  operationId: string,
  value: unknown,
): Promise<PairTurn> {
  const { account, membership, stored } = turn;
  const carryOut = async () => {
    const { action, media } = readAction(value, membership.slot, services.now());
    const incoming = { action: addressed(membership, action), media };
    refuseForOthers(membership, incoming.action);
    let completed = incoming.action;
    const planned = await planChange(
      services,
      { ...turn, deletedSince: incoming.action.deletedSince },
      (current) =>
        orRefused(services, incoming, () => {
          completed = completeAction(current, stored.dialogue, incoming.action);
          refuseEmptyCard(current, completed);
          const next = reducer(current, completed);
          refuseAgeing(current, next);
          refuseHiding(current, next);
          refuseRevival(membership, incoming.action, current, next);
          return next;
        }),
      (state) => orRefused(services, incoming, () => tryOutcome(services, turn, state)),
    );
    checkSize(membership.slot, stored, planned);
    await checkMedia(services, turn, [...new Set([...incoming.media, ...(planned.found ?? [])])]);
    const isDone = planned.state !== stored.state;
    const changed = await storeChange(services, turn, planned, [
      recording(account.id, operationId),
      ...(isDone ? noting(turn, incoming.action, planned.revision, services.now()) : []),
    ]);
    return followBirthday(services, changed, incoming.action);
  };
  try {
    return await carryOut();
  } catch (error) {
    // The action was carried out before, but its answer got lost and the phone sends it again. So it gets the pair as
    // it is now.
    const again =
      isRefusal(error, NOT_UNIQUE, 'applied_operations') ||
      (error instanceof Refusal && (await isApplied(services.database, account.id, operationId)));
    if (!again) throw error;
    return turn;
  }
}

/** The calendar is the pair's. What somebody changes there about their own birthday goes into their profile too. */
async function followBirthday(
  { database }: Services,
  turn: PairTurn,
  action: StoreAction,
): Promise<PairTurn> {
  const { account, membership, stored } = turn;
  const key = `birthday:${membership.slot}`;
  if (action.type !== 'EVENT_SAVE' || action.event.profileKey !== key) return turn;
  const { isoDate: birthday } = stored.state.sharedEvents.find(({ profileKey }) => profileKey === key) ?? {};
  if (!birthday || birthday === account.profile.birthday) return turn;
  await database.transaction((db) => saveProfile(db, account.id, { birthday }));
  return { ...turn, account: { ...account, profile: { ...account.profile, birthday } } };
}

/**
 * The ids of the messages that an action may be about, so that they can be read together with the account. The id of a
 * new message is among them, since the reducer looks whether it is there already.
 */
function namesIn(action: unknown): string[] {
  const { id, message } = fieldsOf(action);
  const { id: messageId, replyTo } = fieldsOf(message);
  return [id, messageId, fieldsOf(replyTo).id].filter(isText);
}

function readOperationId(value: unknown): string {
  if (typeof value === 'string' && /^[\x21-\x7e]{1,200}$/.test(value)) return value;
  throw new Refusal('INVALID_REQUEST');
}

async function isApplied(database: Database, userId: string, operationId: string): Promise<boolean> {
  const found = await database.query(
    'SELECT FROM applied_operations WHERE user_id = $1 AND operation_id = $2',
    [userId, operationId],
  );
  return found.length > 0;
}

/** Fails for an operation that is recorded already, and so does everything in the same transaction. */
const recording = (userId: string, operationId: string): Statement => [
  'INSERT INTO applied_operations (user_id, operation_id) VALUES ($1, $2)',
  [userId, operationId],
];

/** Runs `work`, which tries out the action, and refuses the action if that throws. */
function orRefused<Result>({ log }: Services, { action }: IncomingAction, work: () => Result): Result {
  try {
    return work();
  } catch (error) {
    if (error instanceof Missing || error instanceof Refusal) throw error;
    // Reducers take whatever our own phones send. This action is something else, and would fail again with every try.
    log(`${action.type} could not be reduced: ${error instanceof Error ? error.stack : error}`);
    throw new Refusal('INVALID_REQUEST');
  }
}

/**
 * A note or wish that somebody shares without a connection may be deleted by the time the message arrives. Then the
 * partner gets no empty card, and the sender reads why.
 */
function refuseEmptyCard(state: PairState, action: StoreAction): void {
  if (action.type !== 'MESSAGE') return;
  const { sharedNote, sharedWish } = action.message;
  const isGone =
    (sharedNote && !sharedNoteSource(state, sharedNote)) || (sharedWish && sharedWish.title === undefined);
  if (isGone) throw new Refusal('MEDIA_UNAVAILABLE');
}

/**
 * Refuses files that the person may not use. They may use their own ones, those of their partner, and those that the
 * pair shows already.
 */
async function checkMedia(
  { database }: Services,
  { account, membership, stored }: PairTurn,
  media: string[],
) {
  if (media.length === 0) return;
  const uploaded = await database.query<{ path: string; isOurs: boolean }>(
    'SELECT path, owner_id IN ($2, $3) AS "isOurs" FROM media WHERE path = ANY($1::text[])',
    [media.map(uploadedPath), account.id, membership.partner?.id ?? account.id],
  );
  const foreign = uploaded.flatMap(({ path, isOurs }) => (isOurs ? [] : referenceTo(path)));
  // If one of the files was never uploaded, the pair need not be searched for the others.
  const isShown = uploaded.length === media.length && (await areShown(database, stored, foreign));
  if (!isShown) throw new Refusal('INVALID_MEDIA');
}
