import type { DayStamp } from '@/domain/base/common';
import { dayStamp, formatLocal, localParts, noonOfDay } from '@/domain/base/localTime';
import { validDate } from '@/domain/calendar/calendarRules';
import type { ChatMessage } from '@/domain/records/dialogue';

type Dated = Pick<ChatMessage, 'createdAt' | 'moodPromptDay' | 'dailyTaskId'>;

export function validTime(time: unknown): time is number {
  return typeof time === 'number' && !Number.isNaN(new Date(time).getTime());
}

export function messageDay({ createdAt, moodPromptDay, dailyTaskId }: Dated): DayStamp | null {
  if (validTime(createdAt)) return dayStamp(createdAt);
  const day = moodPromptDay ?? dailyTaskId;
  return day && validDate(day) ? day : null;
}

/** "17 декабря" */
export const dayAndMonth = (time: number) => formatLocal(time, { day: 'numeric', month: 'long' });

/** Names the year only when it is not this one. */
export function chatDateLabel(day: DayStamp | null | undefined, now: number = Date.now()): string {
  if (!day || !validDate(day)) return 'Без даты';
  const date = dayAndMonth(noonOfDay(day));
  const year = day.slice(0, 4);
  return Number(year) === localParts(now).year ? date : `${date} ${year}`;
}

/** Messages without a day that follow each other share one separator. */
export function startsMessageDay(messages: readonly Dated[], index: number): boolean {
  const message = messages[index];
  const before = messages[index - 1];
  return !message || !before || messageDay(message) !== messageDay(before);
}
