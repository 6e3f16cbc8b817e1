import { withTimeZone } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import { retellMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { Person } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import { makesAdult } from '@/server/functions/pairs/incomingAction';
import { lengthFor, listsFor, pairLimits, sizeFor } from '@/server/functions/pairs/state/pairSize';
import {
  type Perspective,
  type SharedState,
  sharedOf,
  stateFor,
} from '@/server/functions/pairs/state/sharedState';
import type { StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Services } from '@/server/functions/services';
import { reducer } from '@/store/reducer';
import { isPrivate } from './belongingRules';
import { type Belongings, withBelongings } from './belongings';
import type { Members } from './membership';

/** What becomes of a pair's state when somebody comes in with their belongings, and whether there is room for these. */

/**
 * The pair's state once somebody has come in with their belongings. It leaves out what isn't allowed in this pair, such
 * as a secret date for adults if one of the two is a minor.
 *
 * @param members who is in the pair then
 * @param slot where the newcomer is
 */
export function withNewcomer(
  services: Services,
  state: SharedState,
  members: Members,
  slot: Person,
  belongings?: Belongings,
): SharedState {
  const account = members[slot] as Account;
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  const seen = (shared: SharedState) =>
    stateFor(shared, { slot, profiles, aiSelections: services.settings.aiSelections });
  const withAll = (brought?: Belongings) => {
    const next = brought ? withBelongings(state, slot, brought) : state;
    const isNoted = next.sharedEvents.some(({ profileKey }) => profileKey === `birthday:${slot}`);
    return isNoted ? next : withBirthday(services, next, slot, account);
  };

  return withTimeZone(account.profile.timezone, () => {
    let next = withAll(belongings);
    if (belongings?.extent === 'all') {
      // Somebody who was alone may have noted a birthday for a partner to come. It is left out if it would make an
      // adult of a partner who is a minor.
      const noted = `birthday:${otherPerson(belongings.slot)}`;
      const sharedEvents = belongings.sharedEvents?.filter(({ profileKey }) => profileKey !== noted);
      const cautious = withAll({ ...belongings, sharedEvents });
      if (makesAdult(seen(cautious), seen(next))) next = cautious;
      // Both may have answered «Мои тонкости» while they were alone. So the cards about it in the dialogue are written
      // again, with the answers of both.
      if (profiles.me && profiles.partner && next.personalNuances[otherPerson(slot)]) {
        next = sharedOf(next, retellMyNuances(seen(next), services.now()));
      }
    }
    const isAllowed = adultActivityAllowed(seen(next));
    const dateSurprises = next.dateSurprises.filter(({ materialId, notifiedAt, scheduledAt }) => {
      // Nobody was there to be invited to this secret date, and its time has passed.
      if (notifiedAt === undefined && scheduledAt <= services.now()) return false;
      const material = catalogueMaterial(materialId ?? '');
      return isAllowed || notifiedAt !== undefined || !material || !materialAdult(material);
    });
    return { ...next, dateSurprises };
  });
}

/** Adds the birthday from the newcomer's profile to a calendar that lacks it. */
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

// --- Whether there is room for what somebody brings

/**
 * In characters of JSON. There is always room for this much: a few entries, such as a birthday, keep nobody from
 * coming.
 */
const LITTLE = 2000;

/**
 * Whether there is room in a pair for what somebody would bring. What both can see may take at most half of the
 * partner's free room. So the partner always keeps some, however often somebody comes.
 *
 * @param there what the pair has, if there is one already
 * @param slot where the newcomer would be
 */
export function hasRoom(there: StoredState | undefined, slot: Person, belongings: Belongings): boolean {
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
  const {
    notes: all = [],
    sharedEvents = [],
    calendarPreferences,
    favoriteActivities,
    ...others
  } = belongings;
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
