import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { carryOver } from '@/server/functions/pairs/state/carryOver';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { nextRevision, raiseRevision, signalPerson } from '@/server/functions/pairs/state/revisions';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { withoutCards } from '@/store/notes/sharedNotes';
import { type Belongings, withoutBelongings } from './belongings';
import { endWhatWaits } from './leftWaiting';
import { packLuggage, withLuggage } from './luggage';
import { createPair, endInvitations, enter, firstReadable, leaveSlot, moveOut, raise } from './membership';
import { closing, ownState, takeState } from './newlyMet';
import { isCommonPast, type Past, pastBefore, pastsOf, putAside } from './pasts';
import { deleteReminders } from './strandedEntries';

/** How somebody gets out of a pair, and where each of the two is then. */

/**
 * To be called before a transaction in which these people may go back to an earlier pair: what is carried over within one
 * would begin anew with every try.
 */
export async function preparePasts(database: Database, userIds: string[]): Promise<void> {
  for (const userId of userIds) {
    const states = await database.query<{ id: string }>(
      'SELECT id FROM pair_states WHERE pair_id = ANY($1::uuid[])',
      [(await pastsOf(database, userId)).map(({ pairId }) => pairId)],
    );
    for (const { id } of states) await carryOver(database, id);
  }
}

/**
 * The one who leaves takes along what is theirs, and the partner who stays keeps the past of the two.
 *
 * @param turn with a state that nobody else goes on with
 * @param sessionId in which they leave
 */
export async function leavePair(
  services: Services,
  database: Database,
  turn: PairTurn,
  sessionId: string,
): Promise<void> {
  if (turn.membership.doneBy !== null) return undoMeeting(services, database, turn);
  const luggage = await part(services, database, turn, turn.account.profile.nickname);
  await database.query('UPDATE pair_states SET left_in = $2 WHERE id = $1', [turn.stored.id, sessionId]);
  await goHome(services, database, turn.account, luggage);
  await settleAlone(services, database, turn);
}

/**
 * Ends what the two have begun. Answers what is the leaver's.
 *
 * @param name stands under what they have written there
 */
async function part(
  services: Services,
  database: Database,
  turn: PairTurn,
  name?: string | null,
): Promise<Belongings> {
  const { account, stored, membership } = turn;
  const { pairId, slot } = membership;
  await raise(database, pairId, stored, services.now());
  const luggage = await packLuggage(database, stored, slot, false);
  await changeState(database, stored, stored.revision, (shared) => {
    const left = orDamaged(() => {
      const others = withoutPartner(withoutBelongings(shared, slot, false), slot);
      return withoutCards(others, luggage.notes ?? []);
    });
    const formerNames = { ...left.formerNames, [slot]: name ?? undefined };
    return endWhatWaits(services, turn, { ...left, formerNames });
  });
  await deleteReminders(
    database,
    { stateId: stored.id, revision: stored.revision, slot },
    stored.state.sharedEvents.filter(({ visibility }) => visibility !== 'private'),
  );
  await leaveSlot(database, account.id, pairId);
  await database.query('UPDATE pair_states SET left_at = $2 WHERE id = $1', [stored.id, services.now()]);
  // They may have met under an earlier version, and go back to what they had before.
  const own = await ownState(database, membership);
  if (own) await giveOwnPlace(database, { account, slot, own });
  await database.query('DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, stored.id]);
  await endInvitations(database, pairId);
  return luggage;
}

/** Nobody is asked out by somebody who has gone, or asks them, and their mood governs nobody's day. */
function withoutPartner(state: SharedState, slot: Person): SharedState {
  return {
    ...state,
    dateSurprises: state.dateSurprises.filter(({ notifiedAt }) => notifiedAt !== undefined),
    moods: { ...state.moods, [slot]: null },
    moodProposals: state.moodProposals.map((proposal) =>
      proposal.status === 'pending' || proposal.status === 'accepted'
        ? { ...proposal, status: 'expired' }
        : proposal,
    ),
  };
}

/**
 * Somebody who is in no pair goes back to the one that waits for them, or begins a new one.
 *
 * @param home the very one from which they have come, since the two have only just met
 */
async function goHome(
  services: Services,
  database: Database,
  account: Account,
  luggage?: Belongings,
  home: Past[] = [],
) {
  const { now } = services;
  const place = await firstReadable(database, [...home, ...(await pastsOf(database, account.id))]);
  if (!place) {
    const members = { me: account };
    await createPair(services, database, members, (state) =>
      orDamaged(() => withLuggage(services, state, members, 'me', luggage)),
    );
  } else {
    const { pairId, slot, stored, holdsCopies } = place;
    const isOwn = !(await isCommonPast(database, pairId));
    await raise(database, pairId, stored, now());
    await changeState(database, stored, stored.revision, (state) => {
      // Out of a damaged pair nothing comes back.
      const isLeft = isOwn && holdsCopies && (home.length === 0 || luggage);
      const left = isLeft ? withoutBelongings(state, slot, true) : state;
      return orDamaged(() => withLuggage(services, left, { [slot]: account }, slot, luggage));
    });
    await enter(database, place, account.id);
    // They have talked to themselves there while they waited for somebody who has come since.
    if (isOwn && home.length === 0) await database.query(...closing(pairId));
  }
  await signalPerson(database, account.id, now());
}

/** Whoever is left stays with what the two had, unless they have lived more in a pair that waits for them. */
async function settleAlone(services: Services, database: Database, { membership }: PairTurn) {
  const { partner, pairId } = membership;
  const [best] = partner ? await pastsOf(database, partner.id) : [];
  if (!partner || !best || best.pairId === pairId || !(await firstReadable(database, [best]))) return;
  const { account, turn } = await readPair({ ...services, database }, partner.id);
  if (!turn) return;
  await raise(database, pairId, turn.stored, services.now());
  const luggage = await packLuggage(database, turn.stored, turn.membership.slot, false);
  await moveOut(database, turn, luggage, services.now());
  await goHome(services, database, account, luggage);
}

/**
 * The way out of a pair whose state can't be read. It stays as it is, for somebody to repair, and the person goes with
 * nothing.
 */
export async function abandonPair(
  services: Services,
  database: Database,
  account: Account,
  membership: Membership,
): Promise<void> {
  const { pairId, stateId, revision: from, metAt } = membership;
  await raiseRevision(database, pairId, { from, to: nextRevision(from, services.now()) });
  // What each of them had before stays beside it, for the same somebody.
  await database.query('UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE id = $1', [stateId]);
  await leaveSlot(database, account.id, pairId);
  await endInvitations(database, pairId);
  const home = metAt === null ? [] : await pastBefore(database, account.id, metAt);
  await goHome(services, database, account, undefined, home);
}

/** Like `leavePair`, for somebody who deletes their account and so goes nowhere else. */
export async function leaveForGood(services: Services, database: Database, turn: PairTurn): Promise<void> {
  // Somebody may be accepting an invitation at this moment. Whichever comes second looks again.
  if (!turn.membership.partner) return raise(database, turn.membership.pairId, turn.stored, services.now());
  if (turn.membership.doneBy !== null) return undoMeeting(services, database, turn, true);
  await part(services, database, turn);
  await settleAlone(services, database, turn);
}

// --- Two who have only just met

/** One of the two, with their own state and the pair from which they have come. */
type Stranger = { account: Account; slot: Person; own: StoredState; home?: Past };

/** Each goes on with their own, as if they had never met: see `newlyMet.ts`. */
async function undoMeeting(services: Services, database: Database, turn: PairTurn, isForGood = false) {
  const { stored, membership } = turn;
  const { pairId, metAt, partner } = membership;
  await raise(database, pairId, stored, services.now());
  await endInvitations(database, pairId);
  const left = partner && (await callerAccount(database, partner.id, services.now()));
  const strangers: Stranger[] = [];
  for (const account of left ? [turn.account, left] : [turn.account]) {
    const { slot } = account.membership ?? membership;
    const own = await ownState(database, { ...membership, slot });
    const [home] = await pastBefore(database, account.id, metAt ?? 0);
    if (own) strangers.push({ account, slot, own, home });
  }
  const host = strangers.find(({ home }) => !home);
  for (const stranger of strangers) {
    const { account, slot, own, home } = stranger;
    const hasSpoken = membership.isClosed && membership.doneBy === slot;
    if (hasSpoken) await nameBoth(database, own, stored, slot);
    if (!home) continue;
    await leaveSlot(database, account.id, pairId);
    if (isForGood && account === turn.account) continue;
    if (hasSpoken) await giveOwnPlace(database, stranger);
    // Where they have said most, or one word to the wrong person would hide all that they had said to themselves.
    const [next = home] = hasSpoken ? await pastsOf(database, account.id) : [];
    const luggage = next.stateId === own.id ? undefined : await packLuggage(database, own, slot, true);
    if (luggage) {
      await changeState(database, own, own.revision, (state) => withoutBelongings(state, slot, true));
    }
    await goHome(services, database, account, luggage, [next]);
  }
  if (host) {
    await takeState(database, pairId, { ...host.own, revision: stored.revision });
    await database.query('DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, host.own.id]);
  } else await database.query('DELETE FROM pairs WHERE id = $1', [pairId]);
}

/** What one has said to the other is for no third one, and the two go on there if they meet again. */
const nameBoth = (database: Database, own: StoredState, common: StoredState, speaker: Person) =>
  database.query(
    `UPDATE pair_states SET me_id = common.me_id, partner_id = common.partner_id, lived_by = $3, had_visitor = true
     FROM pair_states common WHERE pair_states.id = $1 AND common.id = $2`,
    [own.id, common.id, speaker],
  );

/** Their own state is a pair from now on, and waits for them. */
async function giveOwnPlace(database: Database, { account, slot, own }: Stranger): Promise<void> {
  const pairId = crypto.randomUUID();
  const { id: stateId, revision } = own;
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $2, $3)', [
    ...[pairId, stateId, revision],
  ]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [pairId, revision]);
  await database.query('UPDATE pair_states SET pair_id = $2 WHERE id = $1', [stateId, pairId]);
  await putAside(database, account.id, { pairId, slot }, revision, false);
}
