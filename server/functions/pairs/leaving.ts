import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import type { Database, Services } from '@/server/functions/services';
import { packBelongings, renamed } from './belongings';
import { carryOver } from './carryOver';
import { readPair } from './changePair';
import { DamagedState, orDamaged } from './damage';
import { endWhatWaits } from './leftWaiting';
import { type Luggage, packLuggage, withLuggage, withoutLuggage } from './luggage';
import { packMadeAlone, withoutMadeAlone } from './madeAlone';
import { createPair, endInvitations, enter, firstSound, leaveSlot, moveOut, raise } from './membership';
import {
  type Brought,
  broughtTo,
  copyIn,
  datesOf,
  forgetStranger,
  notingVisitor,
  rewardsIn,
  takeCopy,
  withEarlierPlans,
  withEarlierRewards,
  withoutStranger,
  wordsOf,
} from './newlyMet';
import type { PairTurn } from './pairTurn';
import { hadCompany, lastPastOf, pastsOf } from './pasts';
import { nextRevision, raiseRevision, signalPerson } from './revisions';
import type { SharedState } from './sharedState';
import { changeState, loadState, reading } from './stateStore';
import { deleteReminders } from './strandedEntries';

/** How somebody gets out of a pair, and where each of the two is then. */

/**
 * To be called before a transaction in which these people may go back to an earlier pair: what is carried over within one
 * would begin anew with every try.
 */
export async function preparePasts(database: Database, userIds: string[]): Promise<void> {
  for (const userId of userIds) {
    for (const { stateId, pairId } of await pastsOf(database, userId)) {
      await carryOver(database, stateId);
      const copy = await copyIn(database, { pairId, stateId });
      if (copy) await carryOver(database, copy.id);
    }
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
  if (turn.membership.livedBy !== null) return undoMeeting(services, database, turn);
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
): Promise<Luggage> {
  const { account, stored, membership } = turn;
  const { pairId, slot } = membership;
  await raise(database, pairId, stored, services.now());
  const luggage = await packLuggage(database, turn);
  await changeState(database, stored, stored.revision, (shared) => {
    const left = orDamaged(() => withoutPartner(withoutLuggage(shared, slot, luggage), slot));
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
  await endInvitations(database, pairId);
  // Secret dates for the other one end with the pair.
  return { belongings: { ...luggage.belongings, surprises: [] } };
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
 * @param returns to the very one from which they have come
 */
async function goHome(
  services: Services,
  database: Database,
  account: Account,
  luggage?: Luggage,
  returns = false,
) {
  const { now } = services;
  const last = returns ? await lastPastOf(database, account.id) : [];
  const place = await firstSound(database, [...last, ...(await pastsOf(database, account.id))]);
  const pairId = place?.pairId ?? crypto.randomUUID();
  const isPast = await hadCompany(database, pairId);
  if (place) {
    const { slot, stored, holdsCopies } = place;
    await raise(database, pairId, stored, now());
    const isAsItWas = returns && luggage?.made === undefined;
    await changeState(database, stored, stored.revision, (state) => {
      if (luggage && isAsItWas) return asItWas(services, state, account, slot, luggage);
      const left = holdsCopies && !isPast ? withoutMadeAlone(state) : state;
      // What was said to one partner isn't for another.
      const taken = luggage && { ...luggage, words: isPast ? [] : luggage.words };
      const next = orDamaged(() => withLuggage(services, left, { [slot]: account }, slot, taken));
      const moved = luggage?.belongings.slot !== slot;
      return returns
        ? withEarlierPlans(next, state, luggage?.covered?.map((id) => renamed(id, moved)) ?? [])
        : next;
    });
    await enter(database, place, account.id);
  } else {
    const members = { me: account };
    const furnish = (state: SharedState) =>
      orDamaged(() => withLuggage(services, state, members, 'me', luggage));
    await createPair(services, database, members, furnish, pairId);
  }
  if (!isPast && luggage?.words?.length) await database.query(...notingVisitor(pairId));
  await signalPerson(database, account.id, now());
}

/** Whoever is left stays with what the two had, unless they have lived more in a pair that waits for them. */
async function settleAlone(services: Services, database: Database, { membership }: PairTurn) {
  const { partner, pairId } = membership;
  const [best] = partner ? await pastsOf(database, partner.id) : [];
  if (!partner || !best || best.pairId === pairId || !(await firstSound(database, [best]))) return;
  const { account, turn } = await readPair({ ...services, database }, partner.id);
  if (!turn) return;
  await raise(database, pairId, turn.stored, services.now());
  const luggage = await packLuggage(database, turn);
  await moveOut(services, database, turn, luggage);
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
  const { pairId, stateId, revision: from } = membership;
  await raiseRevision(database, pairId, { from, to: nextRevision(from, services.now()) });
  // What a host had before stays beside it, for the same somebody.
  await database.query('UPDATE pair_states SET lived_by = NULL WHERE id = $1', [stateId]);
  await leaveSlot(database, account.id, pairId);
  await endInvitations(database, pairId);
  await goHome(services, database, account);
}

/** Like `leavePair`, for somebody who deletes their account and so goes nowhere else. */
export async function leaveForGood(services: Services, database: Database, turn: PairTurn): Promise<void> {
  // Somebody may be accepting an invitation at this moment. Whichever comes second looks again.
  if (!turn.membership.partner) return raise(database, turn.membership.pairId, turn.stored, services.now());
  if (turn.membership.livedBy !== null) return undoMeeting(services, database, turn, true);
  await part(services, database, turn);
  await settleAlone(services, database, turn);
}

// --- Two who have only just met

/** As if they had never met: see `newlyMet.ts`. */
async function undoMeeting(services: Services, database: Database, turn: PairTurn, isForGood = false) {
  const { stored, membership } = turn;
  const { pairId } = membership;
  await raise(database, pairId, stored, services.now());
  const copy = await copyIn(database, membership);
  const brought = await broughtTo(database, stored.id);
  const partner = await partnersTurn(services, database, turn);
  for (const each of partner ? [turn, partner] : [turn]) {
    if (each.membership.slot === copy?.host) continue;
    const luggage = await packUnlived(database, each, brought);
    await leaveSlot(database, each.account.id, pairId);
    if (each !== turn || !isForGood) await goHome(services, database, each.account, luggage, true);
  }
  await endInvitations(database, pairId);
  if (!copy) await database.query('DELETE FROM pairs WHERE id = $1', [pairId]);
  else if (partner) {
    const [host, guest] = copy.host === membership.slot ? [turn, partner] : [partner, turn];
    await stayAsHost(services, database, host, guest, copy.id, brought);
  }
}

/** The same pair as the partner has it. */
async function partnersTurn(
  { now }: Services,
  database: Database,
  turn: PairTurn,
): Promise<PairTurn | undefined> {
  const { partner } = turn.membership;
  const account = partner && (await callerAccount(database, partner.id, now()));
  return account?.membership ? { ...turn, account, membership: account.membership } : undefined;
}

function packUnlived(
  database: Database,
  { stored, membership: { slot, livedBy } }: PairTurn,
  brought: Brought,
): Promise<Luggage> {
  return reading(database, stored, () =>
    orDamaged(() => {
      const { state } = stored;
      const belongings = packBelongings(state, slot);
      if (livedBy !== slot) return { belongings };
      const made = packMadeAlone(withoutStranger(state, otherPerson(slot), brought), slot);
      const covered = datesOf(otherPerson(slot), brought);
      return { belongings, made, words: wordsOf(state, slot), covered };
    }),
  );
}

/** Who has done nothing there finds all as it was, but for what they have set for themselves. */
function asItWas(
  services: Services,
  state: SharedState,
  account: Account,
  slot: Person,
  { belongings: { adult, ai, switches } }: Luggage,
): SharedState {
  return orDamaged(() => {
    const belongings = { ...packBelongings(state, slot), adult, ai, switches };
    return withLuggage(services, state, { [slot]: account }, slot, { belongings });
  });
}

/** The one in whose pair they have met stays there. */
async function stayAsHost(
  services: Services,
  database: Database,
  host: PairTurn,
  guest: PairTurn,
  copyId: string,
  brought: Brought,
) {
  const { account, membership, stored } = host;
  const { slot, livedBy } = membership;
  const { revision } = stored;
  const earlier = await loadState(database, copyId);
  if (!earlier) throw new DamagedState('The copy is gone');
  if (livedBy !== slot) {
    const luggage = await packUnlived(database, host, brought);
    await changeState(database, earlier, revision, (state) =>
      asItWas(services, state, account, slot, luggage),
    );
    return takeCopy(database, membership, copyId, revision);
  }
  const had = await reading(database, earlier, () => {
    const { sharedEvents, dateSurprises } = earlier.state;
    return {
      ...rewardsIn(earlier.state),
      sharedEvents: [...sharedEvents],
      dateSurprises: [...dateSurprises],
    };
  });
  const gone = guest.membership.slot;
  await changeState(database, stored, revision, (shared) => {
    const left = orDamaged(() => withoutPartner(withoutStranger(shared, gone, brought), gone));
    const next = withEarlierRewards(endWhatWaits(services, guest, left), had, brought.at);
    return withEarlierPlans(next, had, datesOf(gone, brought));
  });
  await deleteReminders(database, { stateId: stored.id, revision, slot: gone });
  await forgetStranger(database, membership);
}
