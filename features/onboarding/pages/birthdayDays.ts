import type { DayStamp } from '@/domain/base/common';
import { daysInMonth } from '@/domain/calendar/calendarRules';

export type Day = { year: number; month: number; day: number };

/** The same date or, if its month doesn't have that many days, the last day of this month. */
export function fittingDay({ year, month, day }: Day): Day {
  return { year, month, day: Math.min(day, daysInMonth(year, month)) };
}

export function dayOf(stamp: DayStamp): Day {
  const [year = 2000, month = 1, day = 1] = stamp.split('-').map(Number);
  return { year, month, day };
}

export function stampOf({ year, month, day }: Day): DayStamp {
  return [`${year}`.padStart(4, '0'), ...[month, day].map((part) => `${part}`.padStart(2, '0'))].join('-');
}
