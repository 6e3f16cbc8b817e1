import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { validDate } from '@/domain/calendar/calendarRules';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { AgeClass } from '@/domain/records/preferences';

const ADULT_AGE = 18;

export const HIDDEN_SUBJECT = '18+ скрыто';

/** What an adult reads whose partner is a minor. */
export const WAIT_FOR_PARTNER = 'Контент 18+ откроется, когда вам двоим будет по 18 лет.';

/**
 * Told to whoever answers, invites to or wishes for something for adults. It says nothing of what the partner has set:
 * they may not want to discuss that.
 */
export const ADULT_NOTE = '18+ видят те, у кого это включено в профиле.';

export const withAdultNote = (text: string, isAdult: boolean): string =>
  isAdult ? `${text.replace(/\.?$/, '.')} ${ADULT_NOTE}` : text;

/** A birthday in the future says nothing about an age, just as a missing one. */
export function ageFromBirthday(birthday: DayStamp | null | undefined, now: number = serverNow()): AgeClass {
  const today = dayStamp(now);
  if (!birthday || !validDate(birthday) || birthday > today) return 'unknown';
  const years = Number(today.slice(0, 4)) - Number(birthday.slice(0, 4));
  const hadBirthday = today.slice(5) >= birthday.slice(5);
  return years - (hadBirthday ? 0 : 1) >= ADULT_AGE ? 'adult' : 'minor';
}

type Ages = Pick<PairState, 'activePerson' | 'sharedEvents' | 'profileAges'>;
export type AdultRules = Ages & Pick<PairState, 'activitySpark'>;

/** Goes by the birthday in the calendar, and by what the server knows for members who have none there. */
export function adultContentAge(
  state: Ages,
  person: Person = state.activePerson,
  now: number = serverNow(),
): AgeClass {
  const birthday = state.sharedEvents.find(({ profileKey }) => profileKey === `birthday:${person}`);
  const age = ageFromBirthday(birthday?.isoDate, now);
  return age === 'unknown' ? (state.profileAges?.[person] ?? 'unknown') : age;
}

/** Adults see adult content unless they refuse it. Somebody of unknown age has to ask for it. */
export function adultContentPreference(
  state: AdultRules,
  person: Person = state.activePerson,
): 'allowed' | 'blocked' {
  const age = adultContentAge(state, person);
  const choice = state.activitySpark.adult[person];
  if (age === 'minor' || choice === 'blocked') return 'blocked';
  return age === 'adult' || choice === 'allowed' ? 'allowed' : 'blocked';
}

export const adultContentAllowed = (state: AdultRules, person?: Person): boolean =>
  adultContentPreference(state, person) === 'allowed';

/**
 * Whether the active person may start or accept an adult game.
 *
 * @param unknownAgeConsent the person has just said that they are of age
 */
export function adultGameAllowed(state: AdultRules, unknownAgeConsent = false): boolean {
  if (adultContentAllowed(state)) return true;
  const refused = state.activitySpark.adult[state.activePerson] === 'blocked';
  return unknownAgeConsent && !refused && adultContentAge(state) === 'unknown';
}

/** Whether one of the two is known to be a minor. Then they can't do anything for adults together. */
export const isMinorAmong = (state: Ages): boolean =>
  (['me', 'partner'] as const).some((person) => adultContentAge(state, person) === 'minor');

/** As `adultGameAllowed`, for a game that the two play together. */
export const mayPlayAdult = (state: AdultRules, unknownAgeConsent?: boolean): boolean =>
  !isMinorAmong(state) && adultGameAllowed(state, unknownAgeConsent);

export const adultActivityAllowed = (state: AdultRules): boolean =>
  adultContentAllowed(state) && !isMinorAmong(state);
