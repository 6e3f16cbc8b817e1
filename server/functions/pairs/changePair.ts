import { withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import {
  type Account,
  accountIn,
  accountOf,
  type Membership,
  readAccount,
} from '@/server/functions/accounts';
import { delivering, deliveringLater, type Notices, noticesOf, sendNotices } from '@/server/functions/push';
import type { Database, Services, Statement } from '@/server/functions/services';
import type { PairTurn } from './pairTurn';
import { doDueWork, nextDueTime } from './state/dueWork';
import { changedFields } from './state/fieldRows';
import { REMEMBERED } from './state/messageRows';
import { memoryOf } from './state/pairMemory';
import { Missing } from './state/reading';
import {
  holding,
  isOutdated,
  nextRevision,
  raiseRevision,
  raising,
  raisingQuietly,
  tellOutdated,
} from './state/revisions';
import { type Perspective, type SharedState, sharedOf, stateFor } from './state/sharedState';
import {
  loaded,
  loading,
  loadState,
  naming,
  type Plan,
  plan,
  reading,
  readMore,
  type StoredState,
  storing,
  takeNamed,
} from './state/stateStore';

/**
 * Runs the work with the person's account, and with their pair if they have one. In this instance, other requests about
 * the pair wait until it ends. If another instance changes the pair meanwhile, nothing that the work has written
 * counts, and it runs again.
 */
export async function withPair<Result>(
  services: Services,
  userId: string,
  work: (account: Account, turn: PairTurn | null) => Promise<Result>,
  foreseen: Foreseen = {},
): Promise<Result> {
  const { database, now } = services;
  const afterwards: Promise<void>[] = [];
  let { account, ahead } = await firstLook(services, userId, foreseen);
  for (;;) {
    const pairId = account.membership?.pairId;
    if (!pairId) return work(account, null);
    const answer = await memoryOf(database).inTurn(pairId, async () => {
      for (let isNew = false; account.membership?.pairId === pairId; isNew = true) {
        const { membership } = account;
        // The account has just been read again. If the remembered state is still newer than the pair's revision there,
        // the database was restored from an older backup, and the remembered state has to go.
        if (isNew) memoryOf(database).forgetFrom(membership.stateId, membership.revision + 1);
        const stored = await currentState(services, membership, ahead);
        ahead = undefined;
        if (stored?.revision === membership.revision) {
          try {
            memoryOf(database).noteUser(userId, stored.id);
            const turn = await afterDueWork(services, { account, membership, stored, afterwards });
            const result = await work(account, turn);
            return { result };
          } catch (error) {
            // Asynchronous work can't be resumed. What was missing is read, and all of it runs again.
            if (error instanceof Missing) await readMore(database, stored, error.wanted);
            else if (!isOutdated(error)) throw error;
          } finally {
            memoryOf(database).tidy();
          }
        }
        account = await readAccount(database, userId, now());
      }
      return null;
    });
    await Promise.all(afterwards);
    if (answer) return answer.result;
  }
}

/**
 * What is known of the work before it begins. So the very first query can check the session, and read the messages that
 * the work needs.
 */
export type Foreseen = {
  /** The session of the request. If it has ended, the request is refused. */
  sessionId?: string;
  /** The ids, or other names, of messages for which the work is going to look: see `namesOf`. */
  names?: string[];
};

/** What has changed of the remembered state `known` since its revision `since`, read together with the account. */
type Ahead = { known: StoredState; since: number; changes: unknown[]; names: string[]; named?: unknown[] };

/**
 * Reads the person's account, and together with it all changes to their pair since this instance last read the pair.
 * Most requests need to read no more.
 */
async function firstLook(
  { database, now }: Services,
  userId: string,
  { sessionId, names = [] }: Foreseen,
): Promise<{ account: Account; ahead?: Ahead }> {
  const asking = accountOf(userId, now(), sessionId);
  const known = memoryOf(database).recallOf(userId);
  if (!known || !isRecent(known, now())) {
    return { account: accountIn(await database.query(...asking), userId) };
  }
  const { id, revision: since } = known;
  const unknown = known.dialogue.unknownOf(names);
  const [rows = [], changes = [], named] = await database.atOnce([
    asking,
    loading(id, since),
    ...(unknown.length > 0 ? [naming(id, unknown)] : []),
  ]);
  return { account: accountIn(rows, userId), ahead: { known, since, changes, names: unknown, named } };
}

/**
 * Whether a copy of the state is new enough to be brought up to date: the database remembers deletions only for some
 * time. A `revision` is also the time of the last change, in milliseconds.
 */
const isRecent = ({ revision }: StoredState, now: number) => revision > now - REMEMBERED;

/**
 * Like `withPair`, but without locking the pair. The state is a copy that no other request changes. Whoever writes
 * something because of it has to check that the pair still has its revision.
 */
export async function readPair(
  { database, now }: Services,
  userId: string,
): Promise<{ account: Account; turn: PairTurn | null }> {
  for (;;) {
    const account = await readAccount(database, userId, now());
    const { membership } = account;
    if (!membership) return { account, turn: null };
    const stored = await loadState(database, membership.stateId);
    if (stored?.revision === membership.revision)
      return { account, turn: { account, membership, stored, afterwards: [] } };
  }
}

export function forgetState(database: Database, stateId: string): void {
  memoryOf(database).forgetFrom(stateId, 0);
}

async function afterDueWork(services: Services, turn: PairTurn): Promise<PairTurn> {
  const { dueAt, partner } = turn.membership;
  const now = services.now();
  if (dueAt === null || dueAt > now || !partner) return turn;
  const change = await planChange(services, turn, (state) => {
    try {
      return doDueWork(state, now);
    } catch (error) {
      if (error instanceof Missing) throw error;
      // Only logged: the due work would fail again with every request. If each of them failed with it, the pair could
      // do nothing.
      services.log(`What was due could not be done: ${error instanceof Error ? error.stack : error}`);
      return state;
    }
  });
  // The notices are stored in the same transaction, and sent later. If this instance ended before it has sent them,
  // nobody would make them again.
  const later = change.notices.map((each) => deliveringLater(each, now));
  return storeChange(services, turn, { ...change, notices: [] }, later);
}

async function currentState(
  { database, now }: Services,
  { stateId, revision }: Membership,
  ahead?: Ahead,
): Promise<StoredState | null> {
  const memory = memoryOf(database);
  const known = memory.recall(stateId);
  // `ahead` has the changes to the state that was remembered when this request began. If another request has updated
  // that state while this one waited for its turn, they don't fit.
  const isAhead = ahead !== undefined && known === ahead.known && known.revision === ahead.since;
  let stored: StoredState | null;
  // `revision` was read before this request had its turn, so the remembered state may even be newer.
  if (known && known.revision >= revision) stored = known;
  else if (isAhead) stored = await loaded(database, ahead.changes, stateId, known);
  else stored = await loadState(database, stateId, known && isRecent(known, now()) ? known : undefined);
  if (!stored) return null;
  if (isAhead && ahead.named) takeNamed(stored, ahead.named, ahead.names);
  memory.remember(stored);
  return stored;
}

/** What a member's action makes of the pair, before any of it is stored. */
export type PairChange = Plan & { notices: Notices[] };

/**
 * Works out what becomes of the pair's state when this member does something. The rules ask what day it is, and mean
 * the day where the member lives.
 *
 * @param check looks at the new state before any of it is stored
 */
export function planChange<Found = undefined>(
  services: Services,
  turn: PairTurn,
  reduce: (state: PairState) => PairState,
  check?: (state: SharedState) => Found,
): Promise<PairChange & { found?: Found }> {
  const { stored, account } = turn;
  const revision = nextRevision(stored.revision, services.now());
  return reading(services.database, stored, () => {
    const shared = stored.state;
    const state = withTimeZone(account.profile.timezone, () => {
      const current = stateFor(shared, perspectiveOf(services, turn));
      const next = reduce(current);
      return next === current ? shared : sharedOf(shared, next);
    });
    const found = check?.(state);
    return { ...plan(stored, state, revision), notices: noticesOf(services, turn, state), found };
  });
}

/**
 * Stores what has become of the pair's state, raises the revision and so signals both partners. What `also`
 * writes is stored with it or not at all. Answers the very same turn when there was nothing to change.
 */
export async function storeChange(
  services: Services,
  turn: PairTurn,
  planned: PairChange,
  also: Statement[] = [],
): Promise<PairTurn> {
  const { database, now } = services;
  const { membership, stored } = turn;
  const { state, change, growth, revision, notices } = planned;
  const fields = changedFields(stored.state, state);
  if (fields.length === 0) {
    const first = holding(membership.pairId, stored.revision);
    if (also.length > 0) await database.atOnce([first, ...also]).catch(tellOutdated);
    return turn;
  }
  // The phones aren't told of what somebody has read. No screen of the partner's shows it, and the reader's other
  // devices learn it when they next ask.
  const raise = fields.every((field) => field === 'chatRead') ? raisingQuietly : raising;
  const [, ...answers] = await database
    .atOnce([
      // First, since it also locks the pair for other instances until the transaction ends.
      raise(membership.pairId, { from: stored.revision, to: revision }),
      ...notices.map((each) => delivering(each, now())),
      ...storing(stored, planned),
      ...also,
    ])
    .catch(tellOutdated);
  stored.dialogue.apply(change, state.chatRead);
  const next = { ...stored, revision, state, dialogueLength: stored.dialogueLength + growth };
  memoryOf(database).remember(next);
  turn.afterwards.push(sendNotices(services, notices, answers));
  return { ...turn, stored: next, membership: { ...membership, revision, dueAt: nextDueTime(state) } };
}

/**
 * Has the phones of both partners ask again, after a change of something that isn't in the pair's state, such as a
 * profile.
 */
export async function signalPair(
  { database, now }: Services,
  turn: PairTurn,
  also: (database: Database) => Promise<void>,
): Promise<PairTurn> {
  const { membership, stored } = turn;
  const revision = nextRevision(stored.revision, now());
  await database.transaction(async (db) => {
    await also(db);
    await raiseRevision(db, membership.pairId, { from: stored.revision, to: revision });
  });
  const next = { ...stored, revision };
  memoryOf(database).remember(next);
  return { ...turn, stored: next, membership: { ...membership, revision } };
}

export function perspectiveOf(
  { settings }: Services,
  { account, membership }: Pick<PairTurn, 'account' | 'membership'>,
): Perspective {
  const { slot, partner } = membership;
  const profiles = { [slot]: account.profile, ...(partner && { [otherPerson(slot)]: partner.profile }) };
  return {
    slot,
    profiles,
    aiSelections: settings.aiSelections,
    aiWriterOutside: settings.aiWriter !== undefined,
  };
}
