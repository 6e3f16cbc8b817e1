import { otherPerson } from '@/domain/pair/persons';
import { type Account, type Membership, readAccount } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { carryOver, layout } from '@/server/functions/pairs/state/carryOver';
import { noneIfDamaged } from '@/server/functions/pairs/state/damage';
import { raiseStored } from '@/server/functions/pairs/state/revisions';
import { changeState, reading, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { withoutCards } from '@/store/notes/sharedNotes';
import { isAsBeforeMeeting } from './deeds';
import { goHome, type Traveller } from './journey';
import { privateNotes, withoutLeaver, withoutTraces } from './leaver';
import { withNuancesRetold } from './members';
import { homesOf, isHosts, setStage } from './places';
import { deleteReminders } from './planReminders';
import { endInvitations } from './slots';

/** How two part. Who of them goes, and where each is then, depends on how far their pair has come. */

/**
 * Takes somebody out of their pair.
 *
 * @param turn with a state that no other request uses, since it is changed here
 * @param isDeleted they delete their account, so their name doesn't stay under what they have written
 */
export async function leavePair(
  services: Services,
  database: Database,
  { account, membership, stored }: PairTurn,
  isDeleted: boolean,
): Promise<void> {
  const { pairId, stateId, partner, slot } = membership;
  // Also for somebody who is alone and deletes their account: another person may be accepting their invitation.
  await raiseStored(database, pairId, stored, services.now());
  if (!partner) return;
  const other = await readAccount(database, partner.id, services.now());
  const accounts = { [slot]: account, [otherPerson(slot)]: other };
  const leaving = isHosts(membership) ? 'partner' : slot;
  const [leaver, stayer] = [leaving, otherPerson(leaving)].map((person): Traveller => {
    return { account: accounts[person] as Account, place: { ...membership, slot: person, stored } };
  }) as [Traveller, Traveller];

  await endInvitations(database, pairId);

  if (isAsBeforeMeeting({ membership, stored })) {
    await goHome(services, database, leaver, false);
    return undoMeeting(services, database, stayer, stored, membership);
  }
  const isGone = isDeleted && leaving === slot;
  const name = isGone ? undefined : (leaver.account.profile.nickname ?? undefined);
  const hidden = await reading(database, stored, () => privateNotes(stored.state, leaving));
  await goHome(services, database, leaver, false);
  await changeState(database, stored, (state) =>
    withoutLeaver(services, withoutCards(state, hidden), accounts, leaving, name),
  );
  await deleteReminders(
    database,
    { stateId, revision: stored.revision, slot: leaving },
    stored.state.sharedEvents,
  );
  await goHome(services, database, stayer, true);
}

/**
 * Nothing was said or done since the two have met. So the guest's name comes off the pair again, and the host's own
 * dialogue is open as before. A pair that had begun for the two is gone.
 */
async function undoMeeting(
  services: Services,
  database: Database,
  host: Traveller,
  stored: StoredState,
  { pairId, stateId, lastMet }: Membership,
): Promise<void> {
  // Functions of earlier versions have made the pair some milliseconds after the meeting.
  const begun = await database.query('SELECT FROM pairs WHERE id = $1 AND created_at >= $2', [
    pairId,
    lastMet,
  ]);
  if (begun.length > 0) {
    await goHome(services, database, host, false);
    await database.query('DELETE FROM pairs WHERE id = $1', [pairId]);
    return;
  }
  await changeState(database, stored, (state) =>
    withoutTraces(withNuancesRetold(services, state, { me: host.account }, 'me')),
  );
  // The older layout has `carryOver` find out anew which messages are unread.
  await database.query(
    'UPDATE messages SET seen_by_partner = NULL, touched = $2 WHERE state_id = $1 AND seen_by_partner IS NOT NULL',
    [stateId, stored.revision],
  );
  await database.query(
    'UPDATE pair_states SET partner_id = NULL, hosts_until = NULL, last_met = NULL, layout = $2 WHERE id = $1',
    [stateId, layout.current - 1],
  );
  await setStage(database, stateId, 'open');
}

/**
 * Takes somebody out of a pair whose state can't be read. They take nothing along. A common past stays with the
 * partner, and any other pair waits for the host, until somebody repairs its state by hand.
 */
export async function abandonPair(
  services: Services,
  database: Database,
  account: Account,
  membership: Membership,
): Promise<void> {
  const { pairId, slot, partner } = membership;
  await raiseStored(database, pairId, membership, services.now());
  await endInvitations(database, pairId);
  const leavers = [{ account, place: membership }];
  if (partner && isHosts(membership)) {
    const other = await readAccount(database, partner.id, services.now());
    leavers.push({ account: other, place: { ...membership, slot: otherPerson(slot) } });
  }
  // The host comes last, so that the pair waits for them.
  for (const leaver of leavers.sort((one) => (one.place.slot === 'me' ? 1 : -1)))
    await goHome(services, database, leaver, false);
}

/**
 * Brings all pairs to which these people may go back into the form in which they are stored today (`carryOver`). That may
 * take long, so it isn't done within the transaction in which one of them leaves.
 */
export async function prepareHomes(database: Database, userIds: string[]): Promise<void> {
  for (const userId of userIds) {
    // Damaged pairs are skipped: `firstReadable` lets nobody go back to one.
    for (const { stateId } of await homesOf(database, userId))
      await carryOver(database, stateId).catch(noneIfDamaged);
  }
}
