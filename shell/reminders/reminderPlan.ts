import type { Reminder, ReminderPlan } from '@/cloud/notifications/reminders';
import { deviceNow } from '@/domain/base/clocks';
import { addDays, dayStamp, localParts, timeOnDay } from '@/domain/base/localTime';
import {
  calendarOccurrenceForDelivery,
  nextOccurrences,
  repeats,
  timeAhead,
} from '@/domain/calendar/calendarRules';
import { plannedReminder } from '@/domain/dialogue/dialogueTexts';
import { categoryEnabled } from '@/domain/dialogue/notifications';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { PersonalCalendarEvent } from '@/domain/records/calendar';
import type { PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';

/**
 * How many reminders of plans the phone's system gets at once, since it stores only a limited number. Later ones are
 * added on the following days, when the application runs.
 */
const EVENT_REMINDERS = 20;
/** The system counts the days of the week from Sunday, which is 1. */
const FRIDAY = 6;

/** For how many days `fromTomorrow` plans single reminders, in case nobody opens the application. */
const DAYS_AHEAD = 28;

const ritual: Reminder = {
  id: 'ritual',
  title: 'Разговору нужен первый ход',
  body: 'Один вопрос — и у привычного «нормально» появятся подробности. Спросишь?',
  target: { gameId: 'question' },
  trigger: { kind: 'daily', hour: 20 },
};

const date: Reminder = {
  id: 'date',
  title: 'У вас планы друг на друга',
  body: 'Займите вечер собой. У рутины и так неприлично много вашего времени.',
  target: { eventKind: 'calendar' },
  trigger: { kind: 'weekly', weekday: FRIDAY, hour: 18 },
};

type PlannedEvent = Omit<PersonalCalendarEvent, 'reminder'> & { reminder?: boolean };

/**
 * What the device itself reminds this person of. Equal inputs give exactly the same JSON text, by which
 * `scheduleRitualReminders` sees that nothing has changed.
 */
export function buildReminderPlan(
  reminders: PairState['reminders'],
  events: readonly PlannedEvent[],
  // The system reminds by the phone's clock.
  now: number = Number(deviceNow()),
  person: Person = 'me',
  hasPartner = true,
  /** One of the two is in a low mood, so the reminders that joke about routine leave out today. */
  low = false,
): ReminderPlan {
  const again = (reminder: Reminder) => (low ? fromTomorrow(reminder, now) : [reminder]);
  const isAsking = hasPartner && reminders.ritual && categoryEnabled(reminders, 'pushRoutine');
  const routine = isAsking ? again(ritual) : [];
  if (!categoryEnabled(reminders, 'pushCalendar')) return routine;

  const coming = events
    .filter((event) => event.activity?.kind !== 'checkin' && canReadEntry(event, person))
    // The birthday of a partner who has left may still be stored, though no screen shows it any more.
    .filter(({ profileKey }) => hasPartner || profileKey !== `birthday:${otherPerson(person)}`)
    .filter((event) => event.reminder ?? reminders.anniversary)
    .flatMap((event) => nextOccurrences(event, now, EVENT_REMINDERS).map((time) => ({ event, time })))
    .sort((a, b) => a.time - b.time)
    .slice(0, EVENT_REMINDERS)
    .map(({ event, time }) => eventReminder(event, time, hasPartner));
  return [...routine, ...(hasPartner && reminders.date ? again(date) : []), ...coming];
}

/**
 * A repeated reminder without the one of today. The system can't leave out one day of what it repeats. So this gives a
 * single reminder for each of the coming days.
 */
function fromTomorrow(reminder: Reminder, now: number): Reminder[] {
  const { id, trigger } = reminder;
  if (trigger.kind === 'date') return [reminder];
  return Array.from({ length: DAYS_AHEAD }, (_, index) => addDays(dayStamp(now), index + 1)).flatMap(
    (day) => {
      const timestamp = timeOnDay(day, `${trigger.hour}:00`);
      // `localParts` counts the days of the week from 0, and the system from 1.
      if (trigger.kind === 'weekly' && localParts(timestamp).weekday + 1 !== trigger.weekday) return [];
      return { ...reminder, id: `${id}-${day}`, trigger: { kind: 'date' as const, timestamp } };
    },
  );
}

function eventReminder(event: PlannedEvent, timestamp: number, hasPartner: boolean): Reminder {
  // On a locked phone, "18+ скрыто" would tell everybody around that there is something to hide.
  const title = event.title === HIDDEN_SUBJECT ? 'Ваш план' : event.title;
  const calendarDay = dayStamp(calendarOccurrenceForDelivery(event, timestamp));
  return {
    id: repeats(event) ? `plan-${event.id}-${timestamp}` : `plan-${event.id}`,
    title,
    body: plannedReminder({ ...event, title }, timeAhead(event, timestamp), !hasPartner),
    target: { eventKind: 'calendar', targetId: event.id, calendarDay },
    trigger: { kind: 'date', timestamp },
  };
}
