import { isMinorAmong } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { Account } from '@/server/functions/accounts';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { raiseStored, signalPerson } from '@/server/functions/pairs/state/revisions';
import { stateFor } from '@/server/functions/pairs/state/sharedState';
import { changeBoth, plan } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { moved } from './belongings';
import { createPair, enter, leaveSlot, type Members } from './membership';
import { hasRoom, withBirthday, withoutPastDates } from './newcomer';
import { firstReadable, homesOf, type Past, type Place, setStage } from './pasts';

/** The one step that joining, leaving and going back to a longer pair are made of: somebody goes to another pair. */

/** Somebody, and the pair in which they are. If its state can't be read, they take nothing along. */
export type Traveller = { account: Account; place: Past & Partial<Place> };

/**
 * Brings somebody to another pair, with all that goes along with them. The pair that they leave stays with whoever is
 * still there, and otherwise waits for them.
 *
 * @param members who is in the other pair then
 */
export async function goTo(
  services: Services,
  database: Database,
  { account, place }: Traveller,
  to: Place,
  members: Members,
): Promise<void> {
  const now = services.now();
  const { stored } = place;
  await raiseStored(database, to.pairId, to.stored, now);
  if (stored) {
    await raiseStored(database, place.pairId, stored, now);
    await bring(services, database, { ...place, stored }, to, members);
  }
  await leaveSlot(database, place, account.id, now);
  await enter(database, to, account.id);
  // What they say to themselves after a common past isn't for whoever comes next.
  if (place.stage === 'common' && to.stage === 'open') await setStage(database, to.stateId, 'closed');
  await signalPerson(database, account.id, now);
}

/** Moves their things. If there is no room for all of them, only what is private goes along. */
async function bring(services: Services, database: Database, from: Place, to: Place, members: Members) {
  const other = otherPerson(to.slot);
  const who = {
    from: from.slot,
    to: to.slot,
    isCommon: from.stage === 'common',
    isAlone: from.stage === 'open' || from.stage === 'closed',
    metAt: from.firstMet ?? Number.POSITIVE_INFINITY,
  };
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  await changeBoth(database, from.stored, to.stored, () => {
    const [left, there] = [from.stored.state, to.stored.state];
    // The partner's birthday from their profile counts for more than what somebody has noted of it before.
    const isGuessed = left.sharedEvents.some(
      ({ profileKey }) => profileKey === `birthday:${otherPerson(from.slot)}`,
    );
    const known = isGuessed ? withBirthday(services, there, members, other) : there;
    const hasMinor = isMinorAmong(stateFor(known, { slot: to.slot, profiles, aiSelections: false }));
    const plansWith = (isCommon: boolean) => {
      const [stays, comes] = orDamaged(() => moved(left, known, { ...who, isCommon, hasMinor }));
      const next = withBirthday(services, withoutPastDates(comes, services.now()), members, to.slot);
      return [plan(from.stored, stays, from.stored.revision), plan(to.stored, next, to.stored.revision)] as [
        ReturnType<typeof plan>,
        ReturnType<typeof plan>,
      ];
    };
    const all = plansWith(who.isCommon);
    return who.isCommon || hasRoom(to.stored, all[1].state, to.slot) ? all : plansWith(true);
  });
}

/**
 * Brings somebody who is alone to the pair where they belong: see `homesOf`. They may be there already.
 *
 * @param mayStay whether the pair in which they are is one of those
 */
export async function goHome(
  services: Services,
  database: Database,
  traveller: Traveller,
  mayStay: boolean,
): Promise<void> {
  const { account, place } = traveller;
  const homes = await homesOf(database, account.id, mayStay ? place.pairId : undefined);
  const [first] = homes;
  if (first?.pairId === place.pairId) return;
  const home =
    (await firstReadable(database, homes)) ??
    (await createPair(database, account, place.stage === 'common' ? 'closed' : 'open', services.now()));
  if (home.pairId !== place.pairId) await goTo(services, database, traveller, home, { [home.slot]: account });
}
