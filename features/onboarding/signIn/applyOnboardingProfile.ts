import { serverNow } from '@/domain/base/clocks';
import type { DayStamp, Person } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { validDate } from '@/domain/calendar/calendarRules';
import type { PairState } from '@/domain/records/pairState';
import { reducer } from '@/store/reducer';

const LONGEST_NAME = 40;

/** The pair's state with the name of one of the two, and with their birthday in the calendar. */
export function applyOnboardingProfile(
  state: PairState,
  person: Person,
  nickname: string,
  isoDate?: DayStamp,
  now = serverNow(),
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
