import { withTimeZone } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import { retellMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { Person } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { makesAdult } from '@/server/functions/pairs/incomingAction';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { lengthFor, listsFor, pairLimits, sizeFor } from '@/server/functions/pairs/state/pairSize';
import {
  type Perspective,
  type SharedState,
  sharedOf,
  stateFor,
} from '@/server/functions/pairs/state/sharedState';
import { reading, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { reducer } from '@/store/reducer';
import { type Extent, isPrivate } from './belongingRules';
import { type Belongings, packBelongings, unpackBelongings } from './belongings';

/** What comes along with somebody who changes pairs, on its way through the database and the checks. */

export const packLuggage = (
  database: Database,
  stored: StoredState,
  slot: Person,
  extent: Extent,
): Promise<Belongings> =>
  reading(database, stored, () => orDamaged(() => packBelongings(stored.state, slot, extent)));

/** A few entries, such as a birthday, keep nobody from coming. */
const LITTLE = 2000;

/**
 * Whether there is room in a pair for what somebody would bring. Of what is free for the other one at least half stays free,
 * however often somebody comes.
 *
 * @param there what the pair has, if there is one already
 * @param slot theirs
 */
export function hasRoom(there: StoredState | undefined, slot: Person, luggage: Belongings): boolean {
  const { pair, lists, notes } = pairLimits;
  const fits = (
    most: number,
    length: (person: Person, stored: StoredState) => number,
    shared: unknown[],
    own: unknown[],
  ) => {
    const free = (person: Person) => Math.max(LITTLE, most - (there ? length(person, there) : 0));
    const [forBoth, forOne] = [shared, own].map((records) => JSON.stringify(records).length) as [
      number,
      number,
    ];
    return forBoth <= free(otherPerson(slot)) / 2 && forBoth + forOne <= free(slot);
  };
  const { notes: all = [], sharedEvents = [], calendarPreferences, favoriteActivities, ...others } = luggage;
  const [ownNotes, ownEvents] = [all.filter(isPrivate), sharedEvents.filter(isPrivate)];
  const sharedNotes = all.filter((note) => !isPrivate(note));
  const listed = [sharedEvents.filter((event) => !isPrivate(event)), calendarPreferences, favoriteActivities];
  return (
    fits(notes, (person, { state }) => lengthFor(person, state.notes), sharedNotes, ownNotes) &&
    fits(lists, (person, stored) => listsFor(person, stored, stored.state), listed, ownEvents) &&
    fits(
      pair,
      (person, { state }) => sizeFor(person, state),
      [sharedNotes, listed, others],
      [ownNotes, ownEvents],
    )
  );
}

/** Those who are going to be in a pair. */
export type Members = Partial<Record<Person, Account>>;

/** The pair's state once somebody has come in. What they bring passes the same checks as what they do. */
export function withLuggage(
  services: Services,
  state: SharedState,
  members: Members,
  slot: Person,
  luggage?: Belongings,
): SharedState {
  const account = members[slot] as Account;
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  const seen = (shared: SharedState) =>
    stateFor(shared, { slot, profiles, aiSelections: services.settings.aiSelections });
  const withThings = (things?: Belongings) => {
    const next = things ? unpackBelongings(state, slot, things) : state;
    const isNoted = next.sharedEvents.some(({ profileKey }) => profileKey === `birthday:${slot}`);
    return isNoted ? next : withBirthday(services, next, slot, account);
  };

  return withTimeZone(account.profile.timezone, () => {
    let next = withThings(luggage);
    if (luggage?.extent === 'all') {
      const other = `birthday:${otherPerson(luggage.slot)}`;
      const sharedEvents = luggage.sharedEvents?.filter(({ profileKey }) => profileKey !== other);
      const cautious = withThings({ ...luggage, sharedEvents });
      if (makesAdult(seen(cautious), seen(next))) next = cautious;
      // The dialogue of the one still asks for what the other one has answered long ago.
      if (profiles.me && profiles.partner && next.personalNuances[otherPerson(slot)]) {
        next = sharedOf(next, retellMyNuances(seen(next), services.now()));
      }
    }
    const isAllowed = adultActivityAllowed(seen(next));
    const dateSurprises = next.dateSurprises.filter(({ materialId, notifiedAt, scheduledAt }) => {
      // Planned by somebody who was still alone then: nobody is invited to it any more.
      if (notifiedAt === undefined && scheduledAt <= services.now()) return false;
      const material = catalogueMaterial(materialId ?? '');
      return isAllowed || notifiedAt !== undefined || !material || !materialAdult(material);
    });
    return { ...next, dateSurprises };
  });
}

/** For whoever has none in the calendar: the set-up may have written it into an earlier pair, or not at all. */
function withBirthday(
  { now, settings }: Services,
  shared: SharedState,
  slot: Person,
  { profile }: Account,
): SharedState {
  const { birthday, nickname } = profile;
  if (!birthday) return shared;
  const event = birthdayEvent(shared.sharedEvents, slot, nickname?.trim() ?? '', birthday);
  const perspective: Perspective = {
    slot,
    profiles: { [slot]: profile },
    aiSelections: settings.aiSelections,
  };
  return sharedOf(shared, reducer(stateFor(shared, perspective), { type: 'EVENT_SAVE', event, now: now() }));
}
