import { validTimeZone as validCheckinTimezone } from '@/domain/base/localTime';
import { fieldsOf } from '@/domain/base/shapes';
import type { CheckinSchedule } from '@/domain/records/calendar';

export { validCheckinTimezone };

/** The application has no check-ins any more, but pairs that had a schedule for them keep it in their state. */
export function restoreCheckinSchedule(value: unknown): CheckinSchedule | undefined {
  const { weekday, monthDay, from, timezone } = fieldsOf(value);
  if (typeof weekday !== 'number' || ![0, 1, 2, 3, 4, 5, 6].includes(weekday)) return undefined;
  if (monthDay !== 1 && monthDay !== 15 && monthDay !== 'last') return undefined;
  if (typeof from !== 'number' || !Number.isFinite(from) || from < 0) return undefined;
  return { weekday, monthDay, from, ...(validCheckinTimezone(timezone) && { timezone }) };
}
