import { formatLocal, localClock, noonOfDay } from '@/domain/base/localTime';
import { recurrenceOptions, validDate } from '@/domain/calendar/calendarRules';
import type { SharedEvent } from '@/domain/records/calendar';
import type { ChatMessage } from '@/domain/records/dialogue';
import { isTime } from '@/features/dialogue/bubbles/messageDays';

type Schedule = Pick<SharedEvent, 'date' | 'isoDate' | 'monthDay' | 'time' | 'recurrence'>;

const dayAndMonth = (time: number) => formatLocal(time, { day: 'numeric', month: 'long' });

/** When the plan of a reminder takes place, and how often. */
export function reminderScheduleLabel(
  { scheduledFor, time }: Pick<ChatMessage, 'scheduledFor' | 'time'>,
  event?: Schedule,
): string {
  // A plan for a whole day has no time, so only the day of `scheduledFor` is shown.
  const isForTheDay = event && !event.time;
  const pieces = isTime(scheduledFor)
    ? [dayAndMonth(scheduledFor), !isForTheDay && localClock(scheduledFor)]
    : [event && eventDate(event), event?.time];
  const when = pieces.filter(Boolean).join(', ') || time;
  const recurrence = recurrenceOptions.find(({ id }) => id !== 'none' && id === event?.recurrence);
  return recurrence ? `${when} · ${recurrence.title}` : when;
}

function eventDate({ monthDay, isoDate, date }: Schedule): string {
  // `monthDay` has no year, and any would do that has a 29th of February, as 2000 has.
  const day = monthDay ? `2000-${monthDay}` : isoDate;
  return validDate(day) ? dayAndMonth(noonOfDay(day)) : date;
}
