import { localClock } from '@/domain/base/localTime';
import { dayLabel, eventDayLabel, recurrenceLabel } from '@/domain/calendar/calendarRules';
import type { ChatMessage } from '@/domain/records/dialogue';
import { isTime } from '@/features/dialogue/bubbles/messageDays';

/** When the plan of a reminder takes place, and how often. */
export function reminderScheduleLabel(
  { scheduledFor, time, createdAt }: Pick<ChatMessage, 'scheduledFor' | 'time' | 'createdAt'>,
  event?: Parameters<typeof eventDayLabel>[0],
): string {
  // A plan for a whole day has no time, so only the day of `scheduledFor` is shown.
  const isForTheDay = event && !event.time;
  const pieces = isTime(scheduledFor)
    ? [dayLabel(scheduledFor, scheduledFor), !isForTheDay && localClock(scheduledFor)]
    : [event && eventDayLabel(event, createdAt), event?.time];
  const when = pieces.filter(Boolean).join(', ') || time;
  return [when, event && recurrenceLabel(event)].filter(Boolean).join(' · ');
}
