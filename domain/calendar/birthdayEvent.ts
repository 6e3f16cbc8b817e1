import type { DayStamp, Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';

const OWN_WORDS = 'День рождения · ';

/** A birthday for the pair's calendar. One that stands there already keeps its id, and a title that somebody chose. */
export function birthdayEvent(
  events: readonly SharedEvent[],
  person: Person,
  name: string,
  birthday: DayStamp,
): SharedEvent {
  const profileKey = `birthday:${person}` as const;
  const existing = birthdayOf(events, person);
  return {
    id: `pair-date:${profileKey}`,
    ...existing,
    title: birthdayTitle(existing?.title, name),
    isoDate: birthday,
    date: birthday,
    kind: 'occasion',
    profileKey,
    recurrence: 'yearly',
  };
}

/**
 * The birthday entry with the person's new name in its title. Undefined if that changes nothing: a title that somebody
 * has chosen stays.
 */
export function renamedBirthday(
  events: readonly SharedEvent[],
  person: Person,
  name: string,
): SharedEvent | undefined {
  const existing = birthdayOf(events, person);
  const title = birthdayTitle(existing?.title, name);
  return existing && title !== existing.title ? { ...existing, title } : undefined;
}

const birthdayOf = (events: readonly SharedEvent[], person: Person) =>
  events.find(({ profileKey }) => profileKey === `birthday:${person}`);

const birthdayTitle = (title: string | undefined, name: string) =>
  !title || title.startsWith(OWN_WORDS) ? OWN_WORDS + name : title;
