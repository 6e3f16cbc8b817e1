/*
 * Cuts `DayStamp` strings into month keys and turns those into Russian labels, without building a
 * date. Scrolling compares the same keys to find a month.
 */
import { dayStamp } from '@/domain/base/localTime';
import { monthNames } from '@/domain/language/months';
import type { DayStamp } from '@/domain/records/pairState';
import type { TimelineDay } from '@/domain/space/moments';

/** Year and month, such as "2024-02", or `UNDATED`. */
export type Period = string;

export const UNDATED: Period = 'unknown';

export const periodOf = (day?: DayStamp): Period => day?.slice(0, 'YYYY-MM'.length) ?? UNDATED;

export const yearOf = (periodOrDay: string): string => periodOrDay.slice(0, 'YYYY'.length);

/**
 * "2025-12" gives index 11. `UNDATED` gives NaN and so an empty name.
 */
export const monthNameOf = (period: Period): string => monthNames[Number(period.slice(-2)) - 1] ?? '';

export function timelinePeriodLabel(period: Period, today: DayStamp = dayStamp()): string {
  if (period === UNDATED) return 'Без даты';
  return yearOf(period) === yearOf(today) ? monthNameOf(period) : `${monthNameOf(period)} ${yearOf(period)}`;
}

/** The months that have moments, the newest first. */
export function timelineMonths(days: readonly TimelineDay[]): Period[] {
  // The set keeps the order of `days`, so these must come newest first. Undated days add nothing.
  return [...new Set(days.flatMap(({ day }) => (day ? periodOf(day) : [])))];
}
