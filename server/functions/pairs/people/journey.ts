import { isMinorAmong } from '@/domain/pair/adultContent';
import { otherPerson, persons } from '@/domain/pair/persons';
import type { Account } from '@/server/functions/accounts';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { raiseStored, signalPerson } from '@/server/functions/pairs/state/revisions';
import { stateFor } from '@/server/functions/pairs/state/sharedState';
import { changeBoth, type Plan, plan } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { moved, signed } from './belongings';
import { type Members, withNuancesRetold } from './members';
import { hasRoom, withBirthday, withBirthdays, withoutPastDates } from './newcomer';
import { firstReadable, homesOf, type Place, type ReadPlace, setStage } from './places';
import { createPair, enter, leaveSlot } from './slots';

/** The one step that joining, leaving and going back to an earlier pair are made of: somebody goes to another pair. */

/** Somebody, and the pair in which they are. If its state can't be read, they take nothing along. */
export type Traveller = { account: Account; place: Place & Partial<ReadPlace> };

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
  to: ReadPlace,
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

/** Moves their things. If there is no room for all of them beside a partner, only what is private goes along. */
async function bring(
  services: Services,
  database: Database,
  from: ReadPlace,
  to: ReadPlace,
  members: Members,
) {
  const { slot } = to;
  const now = services.now();
  const isCommon = from.stage === 'common';
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  const isOfTwo = from.stage !== 'open' && from.stage !== 'closed';
  await changeBoth(database, from.stored, to.stored, () => {
    const [left, there] = [from.stored.state, to.stored.state];
    const dated = persons.reduce((state, person) => withBirthday(state, members, person, now), there);
    const hasMinor = isMinorAmong(stateFor(dated, { slot, profiles, aiSelections: false }));
    const own = from.stage === 'open' ? orDamaged(() => signed(left, from.slot)) : left;
    const plansWith = (onlyPrivate: boolean): [Plan, Plan] => {
      const who = { from: from.slot, to: slot, onlyPrivate, isOfTwo, hasMinor };
      const [stays, comes] = orDamaged(() => moved(own, there, who));
      const told = orDamaged(() => withNuancesRetold(services, comes, members, slot));
      const next = withBirthdays(withoutPastDates(told, now), members, slot, now);
      return [plan(from.stored, stays, from.stored.revision), plan(to.stored, next, to.stored.revision)];
    };
    const all = plansWith(isCommon);
    const fits = isCommon || !members[otherPerson(slot)] || hasRoom(to.stored, all[1].state, slot);
    return fits ? all : plansWith(true);
  });
}

/**
 * Brings somebody who has no partner from now on to the pair where they belong: see `homesOf`.
 *
 * @param mayStay whether that may be the pair in which they are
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
