import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { dayStamp, localClock, onOneDay } from '@/domain/base/localTime';
import { calendarDateLabel, validDate } from '@/domain/calendar/calendarRules';
import type { ChatMessage } from '@/domain/records/dialogue';

type Dated = Pick<ChatMessage, 'createdAt' | 'moodPromptDay' | 'dailyTaskId'>;

export function isTime(time: unknown): time is number {
  return typeof time === 'number' && !Number.isNaN(new Date(time).getTime());
}

export function messageDay({ createdAt, moodPromptDay, dailyTaskId }: Dated): DayStamp | null {
  if (isTime(createdAt)) return dayStamp(createdAt);
  const day = moodPromptDay ?? dailyTaskId;
  return day && validDate(day) ? day : null;
}

/** The message's time in the reader's time zone. The stored `time` is the writer's, who may be in another zone. */
export function messageClock({ createdAt, time }: Pick<ChatMessage, 'createdAt' | 'time'>): string {
  return isTime(createdAt) ? localClock(createdAt) : time;
}

/** Names the year only when it is not this one. */
export function chatDateLabel(day: DayStamp | null | undefined, now: number = serverNow()): string {
  return (day && calendarDateLabel(day, now)) || 'Без даты';
}

/** Whether the date has to stand above this message. Of successive messages without a day, the first has «Без даты». */
export function startsMessageDay(messages: readonly Dated[], index: number): boolean {
  const message = messages[index];
  const before = messages[index - 1];
  if (!message || !before) return true;
  const [time, last] = [message.createdAt, before.createdAt];
  // `onOneDay` is quicker than `messageDay`, and every row asks again whenever something changes.
  return isTime(time) && isTime(last) ? !onOneDay(time, last) : messageDay(message) !== messageDay(before);
}
