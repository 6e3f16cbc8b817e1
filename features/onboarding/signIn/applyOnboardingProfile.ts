import { birthdayEvent } from '../../../domain/birthdayEvent';
import { validDate } from '../../../domain/calendarRules';
import { dayStamp } from '../../../domain/localTime';
import type { DayStamp, Person } from '../../../domain/records/common';
import type { PairState } from '../../../domain/records/pairState';
import { reducer } from '../../../store/reducer';

const LONGEST_NAME = 40;

/** The pair's state with the name of one of the two, and with their birthday in the calendar. */
export function applyOnboardingProfile(
  state: PairState,
  person: Person,
  nickname: string,
  isoDate?: DayStamp,
  now = Date.now(),
): PairState {
  const name = nickname.trim();
  if (!name || name.length > LONGEST_NAME) throw new Error('Invalid nickname');
  const { selfName, partnerName } = state;
  const names = person === 'me' ? { selfName: name, partnerName } : { selfName, partnerName: name };
  const named = reducer(reducer(state, { type: 'PERSON', person }), { type: 'PROFILE', ...names });
  if (!isoDate) return named;

  if (!validDate(isoDate) || isoDate > dayStamp(now)) throw new Error('Invalid birthday');
  const event = birthdayEvent(named.sharedEvents, person, name, isoDate);
  return reducer(named, { type: 'EVENT_SAVE', event, now });
}
