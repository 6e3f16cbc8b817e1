import { fieldsOf } from '@/domain/base/shapes';
import { validDate } from '@/domain/calendar/calendarRules';
import type { ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import type { PairState, Person } from '@/domain/records/pairState';
import { events as seedEvents } from '@/domain/space/seed';
import { restoreEvents, restorePreferences } from './restoreCalendar';

/**
 * Brings old calendars into the present form: those that older versions have stored (see `store/hydrate.ts`), and the
 * one in `initialState`.
 */

type Calendar = Pick<PairState, 'sharedEvents' | 'calendarPreferences' | 'calendarRemindersEnabled'>;

/**
 * The schema version since which birthdays and the anniversary are entries of the kind "occasion", and each partner has
 * reminders of their own.
 */
const PERSONAL_REMINDERS = 10;

type ProfileKey = NonNullable<SharedEvent['profileKey']>;

/** The id of the entry in `seedEvents` that is the birthday of "me". */
const BIRTHDAY = 'event-2';
const ANNIVERSARY = 'pair-date:anniversary';

/**
 * The calendar of a state that is being restored.
 *
 * @param state with the stored fields already in place
 * @param stored what was stored, which tells the version and which fields there were
 */
export function migratePairCalendar(
  state: Pick<
    PairState,
    'sharedEvents' | 'calendarPreferences' | 'calendarStartedAt' | 'reminders' | 'togetherSince'
  >,
  stored: Partial<Record<keyof PairState, unknown>>,
): Calendar {
  const older = !(Number(stored.schemaVersion) >= PERSONAL_REMINDERS);
  const entries = restoreEvents(state.sharedEvents);
  const sharedEvents = older ? withOccasions({ ...state, sharedEvents: entries }) : entries;

  const preferences = fieldsOf(
    Object.keys(stored).length ? stored.calendarPreferences : state.calendarPreferences,
  );
  const preferencesOf = (person: Person): Record<string, ReminderPreference> => {
    const own = restorePreferences(preferences[person]);
    const missing = older ? sharedEvents.filter(({ id }) => !Object.hasOwn(own, id)) : [];
    return Object.fromEntries([
      ...Object.entries(own),
      ...missing.map(({ id, reminder, reminderFrom }): [string, ReminderPreference] => [
        id,
        {
          enabled: reminder ?? state.reminders.anniversary ?? false,
          from: reminderFrom || state.calendarStartedAt,
        },
      ]),
    ]);
  };

  const switches = fieldsOf(stored.calendarRemindersEnabled);
  return {
    sharedEvents,
    calendarPreferences: { me: preferencesOf('me'), partner: preferencesOf('partner') },
    calendarRemindersEnabled: { me: switches.me !== false, partner: switches.partner !== false },
  };
}

/** Marks the pair's birthdays and anniversary as occasions, and adds those that an older calendar lacks. */
function withOccasions({
  sharedEvents,
  reminders,
  togetherSince,
}: Pick<PairState, 'sharedEvents' | 'reminders' | 'togetherSince'>): SharedEvent[] {
  const entries = [...sharedEvents];
  const has = (key: ProfileKey) => entries.some(({ profileKey }) => profileKey === key);
  const hasId = (wanted: string) => entries.some(({ id }) => id === wanted);
  const mark = (profileKey: ProfileKey, isIt: (event: SharedEvent) => boolean) => {
    const index = has(profileKey) ? -1 : entries.findIndex((event) => !event.profileKey && isIt(event));
    const event = entries[index];
    if (event) entries[index] = { ...event, kind: 'occasion', profileKey };
  };
  mark('birthday:me', ({ id }) => id === BIRTHDAY);
  mark(
    'anniversary',
    ({ isoDate, recurrence, title }) =>
      isoDate === togetherSince && recurrence === 'yearly' && /годовщин/i.test(title),
  );

  for (const { id, title, date, monthDay } of seedEvents) {
    if (hasId(id)) continue;
    entries.push({
      id,
      title,
      date,
      isoDate: '',
      monthDay,
      kind: 'occasion',
      recurrence: 'yearly',
      reminder: reminders[id] !== false && Boolean(reminders.anniversary),
      ...(id === BIRTHDAY && !has('birthday:me') && { profileKey: 'birthday:me' }),
    });
  }
  if (validDate(togetherSince) && !has('anniversary') && !hasId(ANNIVERSARY)) {
    entries.push({
      id: ANNIVERSARY,
      title: 'Годовщина',
      date: togetherSince,
      isoDate: togetherSince,
      kind: 'occasion',
      profileKey: 'anniversary',
      recurrence: 'yearly',
      reminder: Boolean(reminders.anniversary),
    });
  }
  return entries;
}
