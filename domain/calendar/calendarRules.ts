import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import {
  addDays,
  dayStamp,
  formatLocal,
  localClock,
  localParts,
  noonOfDay,
  timeOnDay,
} from '@/domain/base/localTime';
import type {
  PersonalCalendarEvent,
  PlannedActivity,
  Recurrence,
  SharedEvent,
} from '@/domain/records/calendar';

type Schedule = Pick<SharedEvent, 'isoDate' | 'monthDay' | 'time' | 'recurrence' | 'kind'>;

/** A schedule with one person's own reminder. If they have chosen no time for it, it comes at the entry's time. */
type PersonalSchedule = Schedule &
  Pick<SharedEvent, 'reminder'> &
  Partial<Pick<PersonalCalendarEvent, 'reminderTime' | 'reminderLeadMinutes'>>;

const MINUTE = 60_000;
const DAY = 86_400_000;
const WEEK_IN_MINUTES = 10_080;
/** For entries and reminders without a time of their own. */
const DEFAULT_TIME = '10:00';
/** Reminders of entries without a time come no earlier than this, so that they wake nobody. */
const EARLIEST = '08:00';

export const recurrenceOptions: readonly { id: Recurrence; title: string }[] = [
  { id: 'none', title: 'Один раз' },
  { id: 'daily', title: 'Каждый день' },
  { id: 'weekly', title: 'Каждую неделю' },
  { id: 'monthly', title: 'Каждый месяц' },
  { id: 'yearly', title: 'Каждый год' },
];

export const reminderLeadOptions: readonly { minutes: number; title: string }[] = [
  { minutes: 60, title: '1 час' },
  { minutes: 120, title: '2 часа' },
  { minutes: 360, title: '6 часов' },
  { minutes: 720, title: '12 часов' },
  { minutes: 1440, title: '24 часа' },
  { minutes: 2880, title: '2 дня' },
  { minutes: 4320, title: '3 дня' },
  { minutes: 10080, title: '7 дней' },
];

/** Whether the text is a day that exists, unlike the 30th of February. */
export function validDate(text: unknown): boolean {
  return typeof text === 'string' && text !== '' && dayStamp(noonOfDay(text)) === text;
}

/** The 29th of February is valid, too. */
export function validMonthDay(text: unknown): boolean {
  return typeof text === 'string' && validDate(`2000-${text}`);
}

export function daysInMonth(year: number, month: number): number {
  // The day before the first of the next month.
  return new Date(Date.UTC(year, month, 0)).getUTCDate();
}

export function validTime(text: unknown): boolean {
  return typeof text === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(text);
}

export function validReminderLead(value: unknown): value is number {
  return Number.isInteger(value) && Number(value) >= 0 && Number(value) <= WEEK_IN_MINUTES;
}

export function validEventDate(event: Schedule): boolean {
  if (!event.monthDay) return validDate(event.isoDate);
  return event.recurrence === 'yearly' && validMonthDay(event.monthDay);
}

/** What a person typed: a whole date, or day and month of something that comes every year. */
export function parseCalendarDate(text: string): Pick<SharedEvent, 'isoDate' | 'monthDay'> | null {
  const typed = text.trim();
  if (validDate(typed)) return { isoDate: typed };
  const [, day = '', month = ''] = /^(\d{1,2})[./](\d{1,2})$/.exec(typed) ?? [];
  const monthDay = `${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
  return validMonthDay(monthDay) ? { isoDate: '', monthDay } : null;
}

/** The date as the form shows it in its text field when an entry is edited. */
export function calendarDateInput({ isoDate, monthDay }: Pick<SharedEvent, 'isoDate' | 'monthDay'>): string {
  return monthDay ? monthDay.split('-').reverse().join('.') : isoDate;
}

/** "5 марта", with the year unless it is the current one. */
export function calendarDateLabel(day: DayStamp, now: number = serverNow(), weekday = false): string {
  if (!validDate(day)) return '';
  const time = noonOfDay(day);
  return formatLocal(time, {
    day: 'numeric',
    month: 'long',
    ...(weekday && { weekday: 'short' }),
    ...(localParts(time).year !== localParts(now).year && { year: 'numeric' }),
  }).replace(/\sг\./, '');
}

const ELEVEN_MONTHS = 335 * DAY;

/** "5 марта", with the year when it is so far away that one would think of a nearer 5th of March. */
export function dayLabel(time: number, now: number, clock?: Intl.DateTimeFormatOptions): string {
  return formatLocal(time, {
    day: 'numeric',
    month: 'long',
    ...(Math.abs(time - now) > ELEVEN_MONTHS && { year: 'numeric' }),
    ...clock,
  }).replace(/\sг\./, '');
}

/**
 * The day of an entry in words, such as "5 марта".
 *
 * @param now given for a plan: it is named by its coming day, with the year if it comes once and is far away
 */
export function eventDayLabel(event: Schedule & Pick<SharedEvent, 'date'>, now?: number): string {
  const { monthDay, isoDate, date } = event;
  const day = monthDay ? `2000-${monthDay}` : now === undefined ? isoDate : comingDay(event, now);
  if (!validDate(day)) return date;
  return dayLabel(noonOfDay(day), repeats(event) || now === undefined ? noonOfDay(day) : now);
}

/** "Каждую неделю". Nothing for an entry that comes once. */
export const recurrenceLabel = (event: Schedule): string | undefined =>
  repeats(event) ? recurrenceOptions.find(({ id }) => id === event.recurrence)?.title : undefined;

/** The line under an entry: how often, the day, the time. */
export const eventScheduleLabel = (event: Parameters<typeof eventDayLabel>[0], now?: number): string =>
  [recurrenceLabel(event), eventDayLabel(event, now), event.time].filter(Boolean).join(' · ');

export function reminderLeadLabel(minutes: number): string {
  if (minutes === 0) return 'В момент события';
  return reminderLeadOptions.find((option) => option.minutes === minutes)?.title ?? `${minutes} мин`;
}

export const repeats = ({ recurrence = 'none' }: Pick<SharedEvent, 'recurrence'>): boolean =>
  recurrence !== 'none';

export function occursOn(event: Schedule, day: DayStamp): boolean {
  if (!event.monthDay && day < event.isoDate) return false;
  // Whether the dates are valid is checked last: calendars ask for every day and entry, and few match.
  return recurrenceOf(event)(plainDate(day)) && validEventDate(event) && validDate(day);
}

/** A day as a `Date` in UTC, for arithmetic with days alone. A text without a time is always parsed as UTC. */
function plainDate(day: DayStamp): Date {
  return new Date(day);
}

/** Makes a function that tells whether the entry falls on a date. If it repeats, dates before its start fit, too. */
function recurrenceOf({ isoDate, monthDay, recurrence }: Schedule): (date: Date) => boolean {
  const start = plainDate(monthDay ? `2000-${monthDay}` : isoDate);
  // What began on the 31st comes on the last day of shorter months.
  const sameDay = (date: Date) =>
    date.getUTCDate() === start.getUTCDate() ||
    (date.getUTCDate() < start.getUTCDate() && new Date(date.getTime() + DAY).getUTCDate() === 1);
  switch (recurrence) {
    case 'daily':
      return () => true;
    case 'weekly':
      return (date) => date.getUTCDay() === start.getUTCDay();
    case 'monthly':
      return sameDay;
    case 'yearly':
      return (date) => date.getUTCMonth() === start.getUTCMonth() && sameDay(date);
    default:
      return (date) => date.getTime() === start.getTime();
  }
}

/**
 * This long after its time, a plan counts as over. Somebody who deletes it later is only tidying up, so the partner
 * isn't told that it was cancelled.
 */
const SURELY_OVER = 3 * 60 * MINUTE;

/** When an entry is over: at midnight, or `SURELY_OVER` after its time if that is earlier. Never if it recurs. */
export function pastAt(event: Schedule): number {
  const { isoDate, time } = event;
  if (repeats(event) || isoDate === '') return Number.POSITIVE_INFINITY;
  const midnight = timeOnDay(addDays(isoDate, 1), '00:00');
  return time ? Math.min(midnight, timeOnDay(isoDate, time) + SURELY_OVER) : midnight;
}

export const isPast = (event: Schedule, now: number): boolean => pastAt(event) <= now;

/**
 * The day by which people call a plan. If it repeats, this is the next day on which it isn't over yet, while `isoDate`
 * stays the first one. An occasion keeps its date, such as that of a birth.
 */
export function comingDay(event: Schedule, now: number): DayStamp {
  const { isoDate, time, kind } = event;
  const today = dayStamp(now);
  if (!repeats(event) || kind === 'occasion' || isoDate > today) return isoDate;
  for (let count = 0; count <= 366; count += 1) {
    const day = addDays(today, count);
    if (occursOn(event, day) && !isPast({ isoDate: day, time }, now)) return day;
  }
  return isoDate;
}

/** When the person is reminded of the entry's occurrence on a day. */
export function occurrenceAt(event: PersonalSchedule, day: DayStamp): number | null {
  const clock = reminderClock(event);
  if (!validTime(clock) || !occursOn(event, day)) return null;
  const time = timeOnDay(day, clock) - reminderLead(event) * MINUTE;
  return event.time || reminderLead(event) === 0 ? time : Math.max(time, timeOnDay(dayStamp(time), EARLIEST));
}

/** The time of day from which `reminderLead` is subtracted. */
function reminderClock(event: PersonalSchedule): string {
  const ownTime = validReminderLead(event.reminderLeadMinutes)
    ? event.time
    : event.reminderTime || event.time;
  return ownTime || DEFAULT_TIME;
}

function reminderLead({ reminderLeadMinutes }: PersonalSchedule): number {
  return validReminderLead(reminderLeadMinutes) ? reminderLeadMinutes : 0;
}

/** The reminders that lie ahead, for a little more than a year, soonest first. */
export function nextOccurrences(event: PersonalSchedule, now: number, limit = 20): number[] {
  if (!validEventDate(event) || !validTime(reminderClock(event))) return [];
  const today = dayStamp(now);
  const first = event.monthDay || event.isoDate < today ? today : event.isoDate;
  const days = repeats(event) ? 370 + Math.ceil(reminderLead(event) / (24 * 60)) : 1;

  const recurs = recurrenceOf(event);
  const start = plainDate(first).getTime();
  const times: number[] = [];
  for (let count = 0; count < days && times.length < limit; count += 1) {
    if (!recurs(new Date(start + count * DAY))) continue;
    const time = occurrenceAt(event, addDays(first, count));
    if (time !== null && time > now) times.push(time);
  }
  return times;
}

/** The newest reminder that has fallen due after `since`. None if that was more than a week ago. */
export function latestDue(event: PersonalSchedule, now: number, since: number): number | null {
  if (event.reminder === false) return null;
  // A reminder comes before its occurrence, which may still lie ahead.
  const latest = dayStamp(now + reminderLead(event) * MINUTE);
  for (let count = 0; count <= 7; count += 1) {
    const time = occurrenceAt(event, addDays(latest, -count));
    if (time !== null && time <= now && time > since && now - time <= WEEK_IN_MINUTES * MINUTE) return time;
  }
  return null;
}

/** The time of the entry itself, for a reminder that was due at `at`. */
export function calendarOccurrenceForDelivery(event: PersonalSchedule, at: number): number {
  const time = at + reminderLead(event) * MINUTE;
  if (event.time && validReminderLead(event.reminderLeadMinutes)) return time;
  return timeOnDay(dayStamp(time), event.time || DEFAULT_TIME);
}

/**
 * When the entry takes place, as its reminder at the time `at` says it: "сегодня в 19:00", "5 марта". Empty if it takes
 * place right then. Tomorrow is named by its date, since people may read the notice only the next morning.
 */
export function timeAhead(event: PersonalSchedule, at: number): string {
  const time = calendarOccurrenceForDelivery(event, at);
  const clock = event.time ? ({ hour: '2-digit', minute: '2-digit' } as const) : undefined;
  if (dayStamp(time) !== dayStamp(at)) return dayLabel(time, at, clock);
  return clock && time > at ? `сегодня в ${localClock(time)}` : '';
}

/** The fields by which `openTarget` in `shell/experience/routing.ts` opens a planned activity. */
export type ActivityTarget = {
  eventKind?: 'activity';
  targetId?: string;
  gameId?: string;
  dateId?: string;
  checkinSessionId?: string;
};

export function activityTarget(activity?: PlannedActivity | null): ActivityTarget {
  if (!activity) return {};
  const { kind, id, checkinSessionId } = activity;
  if (kind === 'game') return { eventKind: 'activity', gameId: id, targetId: id };
  if (kind === 'date') return { dateId: id };
  return { eventKind: 'activity', targetId: 'checkin', ...(checkinSessionId && { checkinSessionId }) };
}
