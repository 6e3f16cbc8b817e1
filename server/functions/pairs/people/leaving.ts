import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { carryOver } from '@/server/functions/pairs/state/carryOver';
import { DamagedState, noneIfDamaged, orDamaged } from '@/server/functions/pairs/state/damage';
import { nextRevision, raiseRevision, signalPerson } from '@/server/functions/pairs/state/revisions';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { withoutCards } from '@/store/notes/sharedNotes';
import { type Belongings, withoutBelongings } from './belongings';
import { endWhatWaits } from './leftWaiting';
import { packLuggage, withLuggage } from './luggage';
import { createPair, endInvitations, enter, leaveSlot, moveOut, raise } from './membership';
import { ownState, takeState } from './ownDialogue';
import { firstReadable, homeOf, type Past, type Place, pastBefore, pastsOf } from './pasts';
import { deleteReminders } from './strandedEntries';
import { noteListener, saidToPartners, withoutWords } from './words';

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
    // Where one is damaged, they go elsewhere.
    for (const { id } of states) await carryOver(database, id).catch(noneIfDamaged);
  }
}

/**
 * The one who leaves takes along what is theirs, and the partner who stays keeps the past of the two.
 *
 * @param turn with a state that nobody else goes on with
 * @param sessionId in which they leave; none for who deletes their account, and so goes nowhere else
 */
export async function leavePair(
  services: Services,
  database: Database,
  turn: PairTurn,
  sessionId?: string,
): Promise<void> {
  const { account, membership, stored } = turn;
  const { partner, pairId, doneBy } = membership;
  // Somebody may be accepting an invitation at this moment. Whichever comes second looks again.
  if (!partner) return raise(database, pairId, stored, services.now());
  if (doneBy !== null) return undoMeeting(services, database, turn, partner.id, !sessionId);
  const luggage = await part(services, database, turn, sessionId);
  if (sessionId) await goHome(services, database, account, luggage);
  await settleAlone(services, database, pairId, partner.id);
}

/** Ends what the two have begun. Answers what is the leaver's. */
async function part(
  services: Services,
  database: Database,
  turn: PairTurn,
  sessionId?: string,
): Promise<Belongings> {
  const { account, stored, membership } = turn;
  const { pairId, slot } = membership;
  await raise(database, pairId, stored, services.now());
  const luggage = await packLuggage(database, stored, slot, 'own');
  await changeState(database, stored, (shared) => {
    const left = orDamaged(() => {
      const others = withoutPartner(withoutBelongings(shared, slot, 'own'), slot);
      return withoutCards(others, luggage.notes ?? []);
    });
    // Under what they have written there stands their name, unless they are gone for good.
    const name = sessionId && account.profile.nickname;
    const formerNames = { ...left.formerNames, [slot]: name ?? undefined };
    return endWhatWaits(services, turn, { ...left, formerNames });
  });
  await deleteReminders(
    database,
    { stateId: stored.id, revision: stored.revision, slot },
    stored.state.sharedEvents.filter(({ visibility }) => visibility !== 'private'),
  );
  await leaveSlot(database, account.id, pairId);
  await database.query('UPDATE pair_states SET left_at = $2, left_in = $3 WHERE id = $1', [
    ...[stored.id, services.now(), sessionId ?? null],
  ]);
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
 * @param before the very one from which they have come, since the two have only just met
 */
async function goHome(
  services: Services,
  database: Database,
  account: Account,
  luggage?: Belongings,
  before?: Past,
) {
  const { now } = services;
  const place = await firstReadable(database, [before ?? [], await pastsOf(database, account.id)].flat());
  if (!place) {
    const members = { me: account };
    const pairId = await createPair(services, database, members, (state) =>
      orDamaged(() => withLuggage(services, state, members, 'me', luggage)),
    );
    // As in a dialogue that has waited for them: what they say there isn't for whoever comes next.
    await database.query('UPDATE pair_states SET had_visitor = true WHERE pair_id = $1', [pairId]);
  } else {
    const { pairId, slot, stored, holdsCopies } = place;
    const isFromPast = !before && !place.isCommon;
    const answered = isFromPast ? await saidToPartners(database, stored.id, account.id) : [];
    await raise(database, pairId, stored, now());
    await changeState(database, stored, (state) => {
      const left = isFromPast && holdsCopies ? withoutBelongings(state, slot, 'all') : state;
      const own = withoutWords(left, answered);
      return orDamaged(() => withLuggage(services, own, { [slot]: account }, slot, luggage));
    });
    await enter(database, place, account.id);
    // They have talked to themselves there while they waited for somebody who has come since.
    if (isFromPast) await noteListener(database, place, null);
  }
  await signalPerson(database, account.id, now());
}

/** Whoever is left stays with what the two had, unless they have lived more in a pair that waits for them. */
async function settleAlone(services: Services, database: Database, pairId: string, userId: string) {
  const [best] = await pastsOf(database, userId);
  if (!best || best.pairId === pairId || !(await firstReadable(database, [best]))) return;
  const { account, turn } = await readPair({ ...services, database }, userId);
  if (!turn) return;
  await raise(database, pairId, turn.stored, services.now());
  const luggage = await packLuggage(database, turn.stored, turn.membership.slot, 'own');
  await moveOut(database, turn, luggage, services.now(), { holdsCopies: false });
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
  await goHome(services, database, account, undefined, await pastBefore(database, account.id, metAt));
}

// --- Two who have only just met

/** Each goes on with their own, as if they had never met: see `newlyMet.ts`. */
async function undoMeeting(
  services: Services,
  database: Database,
  turn: PairTurn,
  partnerId: string,
  isForGood: boolean,
) {
  const { account: leaver, stored, membership } = turn;
  const { pairId, metAt, isClosed, doneBy } = membership;
  await raise(database, pairId, stored, services.now());
  await endInvitations(database, pairId);
  const left = await callerAccount(database, partnerId, services.now());
  let host: Place | undefined;
  for (const account of [leaver, left]) {
    const there = account.membership ?? membership;
    const before = await pastBefore(database, account.id, metAt);
    const own = await (before ? homeOf(database, account.id) : ownState(database, account.id, there));
    const listener = account === left ? leaver.id : left.id;
    if (own && isClosed && doneBy === there.slot) await noteListener(database, own, listener, !before);
    if (!before) {
      // What the host had here would go with the pair.
      if (!own) throw new DamagedState('What the host had before can not be read');
      host = own;
      continue;
    }
    await leaveSlot(database, account.id, pairId);
    if (isForGood && account === leaver) continue;
    // Into a past with somebody else comes what they have made meanwhile, and nothing of what they have said.
    const luggage =
      own && own.pairId !== before.pairId ? await unpackHome(services, database, own) : undefined;
    await goHome(services, database, account, luggage, before);
  }
  if (host) await takeState(database, pairId, { ...host.stored, revision: stored.revision });
  else await database.query('DELETE FROM pairs WHERE id = $1', [pairId]);
}

async function unpackHome(services: Services, database: Database, { pairId, slot, stored }: Place) {
  const luggage = await packLuggage(database, stored, slot, 'all');
  await raise(database, pairId, stored, services.now());
  await changeState(database, stored, (state) => withoutBelongings(state, slot, 'all'));
  return luggage;
}
