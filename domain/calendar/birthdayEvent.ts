import type { DayStamp, Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';

/** A birthday for the pair's calendar. One that stands there already keeps its id and its title. */
export function birthdayEvent(
  events: readonly SharedEvent[],
  person: Person,
  name: string,
  birthday: DayStamp,
): SharedEvent {
  const profileKey = `birthday:${person}` as const;
  return {
    id: `pair-date:${profileKey}`,
    title: `День рождения · ${name}`,
    ...events.find((each) => each.profileKey === profileKey),
    isoDate: birthday,
    date: birthday,
    kind: 'occasion',
    profileKey,
    recurrence: 'yearly',
  };
}
