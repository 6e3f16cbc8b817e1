import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount, type Membership } from '@/server/functions/accounts';
import { readPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { carryOver } from '@/server/functions/pairs/state/carryOver';
import { DamagedState, noneIfDamaged, orDamaged } from '@/server/functions/pairs/state/damage';
import {
  nextRevision,
  raiseRevision,
  raiseStored,
  signalPerson,
} from '@/server/functions/pairs/state/revisions';
import { changeState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { type Belongings, readBelongings, withoutBelongings } from './belongings';
import { withoutLeaver } from './leaver';
import { createPair, endInvitations, enter, leaveSlot, moveOut } from './membership';
import { withNewcomer } from './newcomer';
import { ownDialogueOf, returnToCopy } from './ownDialogue';
import { firstReadable, type Past, type Place, pastBefore, pastsOf, waitingDialogueOf } from './pasts';
import { deleteReminders } from './strandedEntries';
import { addressAll, noteListener, saidToPartners, withoutWords } from './words';

/**
 * How somebody gets out of a pair, and where each of the two is then. If both have said or done something there, the
 * pair is their common past, and only the leaver goes (`leaveCommonPast`). Otherwise they have only just met, and both
 * go on as if they never had (`undoMeeting`).
 */

/**
 * Takes somebody out of their pair.
 *
 * @param turn with a state that no other request uses, since it is changed here
 * @param sessionId the sign-in of the phone on which they leave. None if they delete their account: then they need no
 * other pair
 */
export async function leavePair(
  services: Services,
  database: Database,
  turn: PairTurn,
  sessionId?: string,
): Promise<void> {
  const { account, membership, stored } = turn;
  const { partner, pairId, doneBy } = membership;
  // Somebody who is alone stays in their pair, and only its revision is raised. So if another person is accepting their
  // invitation at this moment, the later one of the two requests runs again.
  if (!partner) return raiseStored(database, pairId, stored, services.now());
  if (doneBy !== null) return undoMeeting(services, database, turn, partner.id, sessionId);
  const belongings = await leaveCommonPast(services, database, turn, sessionId);
  if (sessionId) await goBack(services, database, account, belongings);
  await settleAlone(services, database, pairId, partner.id);
}

// --- When both have said or done something in the pair

/** Takes the leaver out of the pair, and answers what goes along. The partner stays, with all that the two had. */
async function leaveCommonPast(
  services: Services,
  database: Database,
  turn: PairTurn,
  sessionId?: string,
): Promise<Belongings> {
  const { account, stored, membership } = turn;
  const { pairId, slot } = membership;
  await raiseStored(database, pairId, stored, services.now());
  const belongings = await readBelongings(database, stored, slot, 'own');
  const formerName = sessionId ? (account.profile.nickname ?? undefined) : undefined;
  await changeState(database, stored, (state) =>
    withoutLeaver(services, turn, state, belongings, formerName),
  );
  await deleteReminders(
    database,
    { stateId: stored.id, revision: stored.revision, slot },
    stored.state.sharedEvents.filter(({ visibility }) => visibility !== 'private'),
  );
  await leaveSlot(database, account.id, pairId);
  // `left_at` and `left_in` tell `lateWords.ts` which late messages of the leaver are still accepted in this pair.
  await database.query('UPDATE pair_states SET left_at = $2, left_in = $3 WHERE id = $1', [
    ...[stored.id, services.now(), sessionId ?? null],
  ]);
  await endInvitations(database, pairId);
  return belongings;
}

/** The one who was left stays in the pair, or goes back to one with another partner if that has more messages. */
async function settleAlone(services: Services, database: Database, pairId: string, userId: string) {
  const [best] = await pastsOf(database, userId);
  if (!best || best.pairId === pairId || !(await firstReadable(database, [best]))) return;
  const { account, turn } = await readPair({ ...services, database }, userId);
  if (!turn) return;
  await raiseStored(database, pairId, turn.stored, services.now());
  const belongings = await readBelongings(database, turn.stored, turn.membership.slot, 'own');
  await moveOut(database, turn, belongings, services.now());
  await goBack(services, database, account, belongings);
}

/**
 * Takes a person out of a pair whose state can't be read. They take nothing along. The partner stays in the pair, whose
 * state has to be repaired by hand.
 */
export async function abandonPair(
  services: Services,
  database: Database,
  account: Account,
  membership: Membership,
): Promise<void> {
  const { pairId, stateId, revision: from, metAt } = membership;
  await raiseRevision(database, pairId, { from, to: nextRevision(from, services.now()) });
  // From now on nobody else can join this pair. This doesn't use `becomingPast`, which also deletes the dialogue that
  // one of the two had before they met. That may be needed to repair the pair by hand.
  await database.query('UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE id = $1', [stateId]);
  await leaveSlot(database, account.id, pairId);
  await endInvitations(database, pairId);
  // The dialogue that the person has alone also holds what they have said to this partner. No new partner may read it.
  const own = await waitingDialogueOf(database, account.id);
  if (own) await noteListener(database, own, null);
  await goBack(services, database, account, undefined, await pastBefore(database, account.id, metAt));
}

// --- When the two have only just met

/** Each of them goes on with what is their own, as if they had never met. What the two have had together is deleted. */
async function undoMeeting(
  services: Services,
  database: Database,
  turn: PairTurn,
  partnerId: string,
  sessionId?: string,
): Promise<void> {
  const { account: leaver, stored, membership } = turn;
  const { pairId, slot, metAt, isClosed, doneBy } = membership;
  await raiseStored(database, pairId, stored, services.now());
  await endInvitations(database, pairId);
  const left = await callerAccount(database, partnerId, services.now());
  const speaker = isClosed ? doneBy : null;
  const two: Met[] = [
    { account: leaver, slot, listener: speaker === slot ? left.id : null },
    { account: left, slot: otherPerson(slot), listener: speaker === otherPerson(slot) ? leaver.id : null },
  ];
  let copy: Place | undefined;
  for (const one of two) {
    const before = await pastBefore(database, one.account.id, metAt);
    if (!before) {
      // Only a host has no `before`: the guest has joined them in this pair. The host stays here and gets back the
      // dialogue that they had before the guest came. If they delete their account, `deleteAccount` deletes the pair.
      copy = await takeCopy(database, one, membership);
      continue;
    }
    await leaveSlot(database, one.account.id, pairId);
    const isDeleted = one.account === leaver && !sessionId;
    if (!isDeleted) await sendBack(services, database, one, before);
  }
  if (copy) await returnToCopy(database, pairId, { ...copy.stored, revision: stored.revision });
  else await database.query('DELETE FROM pairs WHERE id = $1', [pairId]);
}

/** One of the two partners whom `undoMeeting` separates. */
type Met = {
  account: Account;
  slot: Person;
  /** The other person's user id, if this person has said something to them and got no answer. */
  listener: string | null;
};

/**
 * When the two part, the host stays in this pair and gets back the dialogue from before the guest came. Answers the
 * copy that was made of it then (`copyOwnDialogue`).
 */
async function takeCopy(
  database: Database,
  { account, slot, listener }: Met,
  membership: Membership,
): Promise<Place> {
  const copy = await ownDialogueOf(database, account.id, { ...membership, slot });
  // Without the copy, the pair would go on with nothing of what the host had.
  if (!copy) throw new DamagedState('What the host had before can not be read');
  if (listener) {
    await noteListener(database, copy, listener);
    // From now on, only this guest may join the host's dialogue, and only if all messages there were said to them. The
    // guest could read them all before, so all are marked that way.
    await addressAll(database, copy, listener);
  }
  return copy;
}

/** Brings one of the two back to the pair from which they had come. */
async function sendBack(
  services: Services,
  database: Database,
  { account, listener }: Met,
  before: Past,
): Promise<void> {
  const own = await waitingDialogueOf(database, account.id);
  if (own && listener) await noteListener(database, own, listener);
  // `own` is the dialogue that this person has alone. What they have made in the pair that ends now is stored there as
  // well. If they go back to another pair (`before`), they take it along from `own`.
  const belongings = own && own.pairId !== before.pairId ? await takeAll(services, database, own) : undefined;
  await goBack(services, database, account, belongings, before);
}

/** In a pair in which somebody is alone: removes all that this person has made, and returns it. */
async function takeAll(
  services: Services,
  database: Database,
  { pairId, slot, stored }: Place,
): Promise<Belongings> {
  const belongings = await readBelongings(database, stored, slot, 'all');
  await raiseStored(database, pairId, stored, services.now());
  await changeState(database, stored, (state) => withoutBelongings(state, slot, 'all'));
  return belongings;
}

// --- Going back to an earlier pair, or into a new one

/**
 * Brings somebody who is in no pair any more back to the first one that `pastsOf` finds for them, or into a new one.
 *
 * @param belongings what they bring, if anything
 * @param before for somebody who had only just met their partner: the pair in which they were before. They go back
 * there
 */
async function goBack(
  services: Services,
  database: Database,
  account: Account,
  belongings?: Belongings,
  before?: Past,
): Promise<void> {
  const { now } = services;
  const waiting = await pastsOf(database, account.id);
  const place = await firstReadable(database, before ? [before, ...waiting] : waiting);
  if (!place) {
    const members = { me: account };
    const pairId = await createPair(services, database, members, (state) =>
      orDamaged(() => withNewcomer(services, state, members, 'me', belongings)),
    );
    // This person has just parted from a partner. What they say alone from now on isn't for the next one to read. So
    // `had_visitor` closes the new dialogue, though nobody else was ever in it.
    await database.query('UPDATE pair_states SET had_visitor = true WHERE pair_id = $1', [pairId]);
  } else {
    const { pairId, slot, stored, holdsCopies } = place;
    // Somebody may go back from a pair with a partner to the dialogue in which they are alone. What was copied from it
    // into pairs with partners is outdated now, and removed here. What they bring back is in `belongings`. If that is
    // missing, the pair that they leave can't be read. Nothing is removed then: the copies there can't be read either.
    const comesFromCommonPast = !before && !place.isCommon;
    const isOutdated = comesFromCommonPast && belongings !== undefined;
    const answered = isOutdated ? await saidToPartners(database, stored.id, account.id) : [];
    await raiseStored(database, pairId, stored, now());
    await changeState(database, stored, (state) => {
      const left = isOutdated && holdsCopies ? withoutBelongings(state, slot, 'all') : state;
      const own = withoutWords(left, answered);
      return orDamaged(() => withNewcomer(services, own, { [slot]: account }, slot, belongings));
    });
    await enter(database, place, account.id);
    if (comesFromCommonPast) await noteListener(database, place, null);
  }
  await signalPerson(database, account.id, now());
}

/**
 * Earlier versions of the server stored pairs in another form. This updates all pairs to which these people may go back
 * (`carryOver`). It may take long, so it is done before the transaction in which one of them leaves. Within that
 * transaction, it would have to be done again with each new attempt.
 */
export async function preparePasts(database: Database, userIds: string[]): Promise<void> {
  for (const userId of userIds) {
    const states = await database.query<{ id: string }>(
      'SELECT id FROM pair_states WHERE pair_id = ANY($1::uuid[])',
      [(await pastsOf(database, userId)).map(({ pairId }) => pairId)],
    );
    // Damaged pairs are skipped: `firstReadable` lets nobody go back to one.
    for (const { id } of states) await carryOver(database, id).catch(noneIfDamaged);
  }
}
