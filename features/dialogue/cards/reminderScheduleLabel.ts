import { formatLocal, localClock } from '@/domain/base/localTime';
import { eventDayLabel, recurrenceOptions } from '@/domain/calendar/calendarRules';
import type { ChatMessage } from '@/domain/records/dialogue';
import { isTime } from '@/features/dialogue/bubbles/messageDays';

const dayAndMonth = (time: number) => formatLocal(time, { day: 'numeric', month: 'long' });

/** When the plan of a reminder takes place, and how often. */
export function reminderScheduleLabel(
  { scheduledFor, time, createdAt }: Pick<ChatMessage, 'scheduledFor' | 'time' | 'createdAt'>,
  event?: Parameters<typeof eventDayLabel>[0],
): string {
  // A plan for a whole day has no time, so only the day of `scheduledFor` is shown.
  const isForTheDay = event && !event.time;
  const pieces = isTime(scheduledFor)
    ? [dayAndMonth(scheduledFor), !isForTheDay && localClock(scheduledFor)]
    : [event && eventDayLabel(event, createdAt), event?.time];
  const when = pieces.filter(Boolean).join(', ') || time;
  const recurrence = recurrenceOptions.find(({ id }) => id !== 'none' && id === event?.recurrence);
  return recurrence ? `${when} · ${recurrence.title}` : when;
}
