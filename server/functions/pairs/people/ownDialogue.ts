import type { Person } from '@/domain/base/common';
import { withTimeZone } from '@/domain/base/localTime';
import { heldMessages, messagesNamed, moodsOf } from '@/domain/dialogue/messages';
import type { Membership } from '@/server/functions/accounts';
import { perspectiveOf } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { layout } from '@/server/functions/pairs/state/carryOver';
import { isHole } from '@/server/functions/pairs/state/longFields';
import { checkSize } from '@/server/functions/pairs/state/pairSize';
import { Missing } from '@/server/functions/pairs/state/reading';
import { nextRevision, raising } from '@/server/functions/pairs/state/revisions';
import { type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import { plan, reading, type StoredState, storing } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services, Statement } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { inOtherSlots } from '@/store/otherSlots';
import { reducer } from '@/store/reducer';
import { isFromBefore } from './newlyMet';
import { firstReadable, type Place, waitingDialogueOf } from './pasts';
import { addressing } from './words';

/**
 * Two who have just met (`newlyMet.ts`) may part again. So each of them keeps an own dialogue, in which they are alone,
 * and most of what they do in the pair of the two is done there as well.
 *
 * - Whoever has come from another pair has their own dialogue in a pair that is kept for them.
 * - Usually whoever accepts the invitation (the guest) joins the other one (the host) in the host's own dialogue. The
 *   host has a copy of it then, as a second state of the same pair.
 */

// --- Keeping a dialogue in which somebody is alone

/** Copies the inviter's dialogue before the invited person joins it. If the two part, the inviter gets the copy. */
export async function copyOwnDialogue(database: Database, stateId: string, slot: Person): Promise<void> {
  const copy = [stateId, crypto.randomUUID()];
  // `names` and `words`, by which messages are found, aren't copied. `names` has to be worked out anew, as it depends
  // on the id of the state. Because of the lower `layout`, `carryOver` fills both if the copy is ever read.
  await database.query(
    `INSERT INTO pair_states (id, pair_id, ${slot}_id, dialogue_revision, dialogue_length, due_at, layout)
     SELECT $2, pair_id, ${slot}_id, dialogue_revision, dialogue_length, due_at, least(layout, $3)
     FROM pair_states WHERE id = $1`,
    [...copy, layout.current - 1],
  );
  await database.query(
    `INSERT INTO state_fields (state_id, field, part, content, written, summary, files)
     SELECT $2, field, part, content, written, summary, files FROM state_fields WHERE state_id = $1`,
    copy,
  );
  await database.query(
    `INSERT INTO messages (state_id, position, content, written, touched, seen_by_me, seen_by_partner, said_to)
     SELECT $2, position, content, written, touched, seen_by_me, seen_by_partner, said_to FROM messages
     WHERE state_id = $1 AND content <> ''`,
    copy,
  );
}

/**
 * The dialogue that somebody keeps alone, in case they part from a partner whom they have just met: a copy in this pair
 * if the partner has joined them here, or else another pair that is kept for them. Undefined if it is damaged.
 */
export async function ownDialogueOf(
  database: Database,
  userId: string,
  { pairId, stateId, slot }: Pick<Membership, 'pairId' | 'stateId' | 'slot'>,
): Promise<Place | undefined> {
  const [copy] = await database.query<{ id: string }>(
    'SELECT id FROM pair_states WHERE pair_id = $1 AND id <> $2 AND $3 IN (me_id, partner_id)',
    [pairId, stateId, userId],
  );
  if (!copy) return waitingDialogueOf(database, userId);
  return firstReadable(database, [{ pairId, slot, stateId: copy.id }]);
}

/**
 * After two who had just met have parted: the one who had invited the other stays in the pair, and gets back the
 * dialogue that they had before (`copyOwnDialogue`). What the two have had together is deleted.
 */
export async function returnToCopy(
  database: Database,
  pairId: string,
  { id, revision }: StoredState,
): Promise<void> {
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, id]);
  // The phones of whoever stays hold the dialogue that is deleted here. The messages of the copy count as written now,
  // so that these phones get them.
  await database.query('UPDATE pair_states SET dialogue_revision = $2 WHERE id = $1', [id, revision]);
  await database.query('UPDATE messages SET written = $2, touched = $2 WHERE state_id = $1', [id, revision]);
  await database.query('DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, id]);
}

// --- Repeating actions in the dialogue that their author keeps alone

/**
 * If the author of an action has only just met their partner, repeats it in the dialogue that the author keeps alone,
 * in case the two part. The statements that this answers have to run in the same transaction as the action.
 *
 * @param action with what the server has added to it, such as the words that it quotes
 * @param revision which the pair gets by the action
 */
export async function repeatingAlone(
  services: Services,
  turn: PairTurn,
  action: StoreAction,
  revision: number,
): Promise<Statement[]> {
  const { account, membership } = turn;
  const { doneBy, partner } = membership;
  if (doneBy === null || !partner) return [];
  const isNews = !isFromBefore(membership, action, services.now());
  // A secret date that was planned for this partner stays in this pair. From the dialogue that the author keeps alone,
  // their next partner might get the invitation.
  if (action.type === 'DATE_SURPRISE_CREATE' && isNews) return [];
  const own = await ownDialogueOf(services.database, account.id, membership);
  if (!own) return [];
  // `own` is either in another pair, or a second state of this pair, and then it has the same revision as the pair.
  const isOtherPair = own.pairId !== membership.pairId;
  const to = isOtherPair ? nextRevision(own.stored.revision, services.now()) : revision;
  const planned = await reading(services.database, own.stored, () => {
    try {
      const state = withTimeZone(account.profile.timezone, () => reducedAlone(services, turn, own, action));
      const next = plan(own.stored, state, to);
      // `own` grows with each new partner. If it got too large to be read, its owner couldn't leave the partner.
      checkSize(own.slot, own.stored, next);
      return next;
    } catch (error) {
      if (error instanceof Missing) throw error;
      // The action can't be repeated in `own`. An error here would keep it from being done in the pair of the two, too.
      services.log(`Somebody who has just met another one could do something only there: ${error}`);
      return plan(own.stored, own.stored.state, to);
    }
  });
  return [
    ...(isOtherPair ? [raising(own.pairId, { from: own.stored.revision, to })] : []),
    ...storing(own.stored, planned),
    ...(isNews ? [addressing(own.stored, partner.id)] : []),
  ];
}

/** Does the action in `own`, the dialogue that the author keeps alone. Their slot may differ there. */
function reducedAlone(
  services: Services,
  { account, membership, stored: { state: pair } }: PairTurn,
  { slot, stored: { state: own } }: Place,
  action: StoreAction,
): SharedState {
  const isTurned = slot !== membership.slot;
  const done = isTurned ? aboutOwnMessage(own, pair, slot, inOtherSlots(action)) : action;
  if (isAboutOthers(own, pair, slot, action, done)) return own;
  const asked = withQuestion(own, pair, action, (value) => (isTurned ? inOtherSlots(value) : value));
  const there = perspectiveOf(services, { account, membership: { ...membership, slot } });
  return sharedOf(asked, reducer(stateFor(asked, there), done));
}

/**
 * An action may be about a message, such as a reaction to it. This answers the action with the id that the message has
 * in `own`, the dialogue that the author keeps alone, in case the two part. The ids of moods and invitations depend on
 * the slot of their author, which may differ there. So the message is found by its time.
 */
function aboutOwnMessage(
  own: SharedState,
  pair: SharedState,
  slot: Person,
  action: StoreAction,
): StoreAction {
  // If the action is about a message, `pair` holds this message: it was read when the action was done in the pair.
  const meant = heldMessages(pair.messages).find(({ id }) => 'id' in action && id === action.id);
  if (!meant?.systemEvent) return action;
  const { createdAt, systemEvent } = meant;
  const same = messagesNamed(own.messages, meant.id, moodsOf(slot)).find(
    (each) => each.createdAt === createdAt && each.systemEvent?.kind === systemEvent.kind,
  );
  return same ? ({ ...action, id: same.id } as StoreAction) : action;
}

/**
 * Somebody answers a question or task in the pair. This adds the question or task to `own`, the dialogue that they keep
 * alone, so that they can answer it there as well. It is missing in `own` if the partner has asked it.
 * Answers that the partner has given stay in it: without them, a session of several steps couldn't go on there.
 */
function withQuestion(
  own: SharedState,
  { scenarioSessions, dailyTasks }: SharedState,
  action: StoreAction,
  inOwnSlot: <Value>(value: Value) => Value,
): SharedState {
  // The action was tried out in the pair before, and the list was read if it was needed for that. So a list that still
  // isn't read (a hole) has nothing that the action answers.
  if (action.type === 'SCENARIO_ANSWER' && !isHole(scenarioSessions)) {
    const isAsked = ({ id }: { id: string }) => id === action.id;
    if (own.scenarioSessions.some(isAsked)) return own;
    return {
      ...own,
      scenarioSessions: [...own.scenarioSessions, ...inOwnSlot(scenarioSessions.filter(isAsked))],
    };
  }
  const task = action.type === 'TASK_COMPLETE' && !isHole(dailyTasks) && dailyTasks[action.day];
  return task ? { ...own, dailyTasks: { [task.day]: inOwnSlot(task), ...own.dailyTasks } } : own;
}

/**
 * Whether the action changes what isn't its author's own: a record that the partner has made, the partner's birthday,
 * or the anniversary. Such an action isn't repeated in `own`, the dialogue that the author keeps alone.
 *
 * @param done the action as it would be done in `own`, where its author has the slot `slot`
 */
function isAboutOthers(
  own: SharedState,
  pair: SharedState,
  slot: Person,
  action: StoreAction,
  done: StoreAction,
): boolean {
  const deleted = done.type === 'EVENT_DELETE' && own.sharedEvents.find((event) => event.id === done.id);
  const { profileKey } = (done.type === 'EVENT_SAVE' ? done.event : deleted) || {};
  if (profileKey) return profileKey !== `birthday:${slot}`;
  const [list, id] = savedBy(action);
  const [, ownId] = savedBy(done);
  const isIn = (state: SharedState, wanted?: string) =>
    list && state[list].some((each) => each.id === wanted);
  return Boolean(list && !isHole(pair[list]) && isIn(pair, id) && !isIn(own, ownId));
}

function savedBy(action: StoreAction): [list?: 'notes' | 'wishes' | 'sharedEvents', id?: string] {
  if (action.type === 'NOTE_SAVE') return ['notes', action.note.id];
  if (action.type === 'WISH_SAVE') return ['wishes', action.wish.id];
  return action.type === 'EVENT_SAVE' ? ['sharedEvents', action.event.id] : [];
}
