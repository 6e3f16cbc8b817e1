import { withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import { announceMessages } from '@/server/functions/push';
import type { Database, Services } from '@/server/functions/services';
import { doDueWork, nextDueTime } from './dueWork';
import { memoryOf } from './pairMemory';
import type { PairTurn } from './pairTurn';
import { nextRevision, Outdated, raiseRevision } from './revisions';
import { type Perspective, type SharedState, sharedOf, stateFor } from './sharedState';
import { changedFields, loadState, type StoredState, saveState } from './stateStore';

/**
 * Runs the work with the person's account, and with their pair if they have one. While it runs nobody else
 * changes this pair, or else what it has written doesn't count and it runs again.
 */
export async function withPair<Result>(
  services: Services,
  userId: string,
  work: (account: Account, turn: PairTurn | null) => Promise<Result>,
): Promise<Result> {
  const { database, now } = services;
  const afterwards: Promise<void>[] = [];
  let account = await callerAccount(database, userId, now());
  for (;;) {
    const pairId = account.membership?.pairId;
    if (!pairId) return work(account, null);
    const answer = await memoryOf(database).inTurn(pairId, async () => {
      while (account.membership?.pairId === pairId) {
        const { membership } = account;
        const stored = await currentState(database, membership);
        if (stored?.revision === membership.revision) {
          try {
            const turn = await afterDueWork(services, { account, membership, stored, afterwards });
            return { result: await work(account, turn) };
          } catch (error) {
            if (!(error instanceof Outdated)) throw error;
          }
        }
        account = await callerAccount(database, userId, now());
      }
      return null;
    });
    await Promise.all(afterwards);
    if (answer) return answer.result;
  }
}

/** The same without a turn: whoever writes on the ground of this has to check the revision. */
export async function readPair(
  { database, now }: Services,
  userId: string,
): Promise<{ account: Account; turn: PairTurn | null }> {
  for (;;) {
    const account = await callerAccount(database, userId, now());
    const { membership } = account;
    if (!membership) return { account, turn: null };
    const stored = await currentState(database, membership);
    if (stored?.revision === membership.revision)
      return { account, turn: { account, membership, stored, afterwards: [] } };
  }
}

async function afterDueWork(services: Services, turn: PairTurn): Promise<PairTurn> {
  const { dueAt } = turn.membership;
  const now = services.now();
  if (dueAt === null || dueAt > now) return turn;
  let state = turn.stored.state;
  try {
    state = reduceFor(services, turn, (current) => doDueWork(current, now));
  } catch (error) {
    // It would fail again with every request, and the pair could do nothing else.
    services.log(`What was due could not be done: ${error instanceof Error ? error.stack : error}`);
  }
  return storeChange(services, turn, state);
}

async function currentState(
  database: Database,
  { stateId, revision }: Membership,
): Promise<StoredState | null> {
  const memory = memoryOf(database);
  const known = memory.recall(stateId);
  // A newer one tells that the account is what has to be read again.
  if (known && known.revision >= revision) return known;
  const stored = await loadState(database, stateId);
  if (stored) memory.remember(stored);
  return stored;
}

/**
 * Stores what has become of the pair's state, raises the revision and so signals both partners. What `also`
 * writes is stored with it or not at all. Answers the very same turn when there was nothing to change.
 */
export async function storeChange(
  services: Services,
  turn: PairTurn,
  state: SharedState,
  also?: (database: Database) => Promise<void>,
): Promise<PairTurn> {
  const { database, now } = services;
  const { membership, stored } = turn;
  if (changedFields(stored.state, state).length === 0) {
    await also?.(database);
    return turn;
  }
  const revision = nextRevision(stored.revision, now());
  // All at once: none of them waits for another's answer, and any that fails undoes the rest.
  const [change] = await database.transaction((db) => {
    // First, since it also keeps other servers out until the end.
    const raised = raiseRevision(db, membership.pairId, { from: stored.revision, to: revision });
    return Promise.all([saveState(db, stored, state, revision), also?.(db), raised]);
  });
  stored.dialogue.apply(change, state.chatRead);
  const next = { ...stored, revision, state };
  memoryOf(database).remember(next);
  const after = { ...turn, stored: next, membership: { ...membership, revision, dueAt: nextDueTime(state) } };
  turn.afterwards.push(announceMessages(services, turn, after));
  return after;
}

/** Lets both partners' phones ask again, after a change of what doesn't stand in the state. */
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

/**
 * What the pair's state becomes when this member does something. The rules ask what day it is, and mean the
 * day where the member lives.
 */
export function reduceFor(
  services: Services,
  turn: PairTurn,
  reduce: (state: PairState) => PairState,
): SharedState {
  const shared = turn.stored.state;
  return withTimeZone(turn.account.profile.timezone, () => {
    const state = stateFor(shared, perspectiveOf(services, turn));
    const next = reduce(state);
    return next === state ? shared : sharedOf(shared, next);
  });
}

export function perspectiveOf(
  { settings }: Services,
  { account, membership }: Pick<PairTurn, 'account' | 'membership'>,
): Perspective {
  const { slot, partner } = membership;
  const profiles = { [slot]: account.profile, ...(partner && { [otherPerson(slot)]: partner.profile }) };
  return { slot, profiles, aiSelections: settings.aiSelections };
}
