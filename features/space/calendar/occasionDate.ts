import { twoDigits } from '@/domain/base/numbers';
import { daysInMonth, parseCalendarDate } from '@/domain/calendar/calendarRules';
import { monthsOfDates } from '@/domain/language/months';
import type { Choice } from './eventForm';

export type DatePart = 'day' | 'month' | 'year';

/** What hasn't been chosen yet is absent. */
export type DateParts = Partial<Record<DatePart, number>>;

/** In place of a year, for those who would rather not tell it. */
const NO_YEAR = 0;
const FIRST_YEAR = 1900;
/** Stands in for an unknown year, so that the 29th of February can be chosen. */
const LEAP_YEAR = 2000;

export function dateParts(dateInput: string): DateParts {
  const date = parseCalendarDate(dateInput);
  if (!date) return {};
  const [year, month, day] = (date.isoDate || `${NO_YEAR}-${date.monthDay}`).split('-').map(Number);
  return { day, month, year };
}

/** Empty until all three are chosen. */
export function dateInputOf({ day, month, year }: DateParts): string {
  if (!day || !month || year === undefined) return '';
  if (year === NO_YEAR) return `${twoDigits(day)}.${twoDigits(month)}`;
  return `${year}-${twoDigits(month)}-${twoDigits(day)}`;
}

function monthLength({ month = 1, year }: DateParts): number {
  return daysInMonth(year || LEAP_YEAR, month);
}

/** The 31st becomes the last day of a shorter month. */
export function withPart(parts: DateParts, part: DatePart, value: number): DateParts {
  const next = { ...parts, [part]: value };
  return { ...next, day: next.day && Math.min(next.day, monthLength(next)) };
}

export function partTitle(part: DatePart, value: number): string {
  if (part === 'month') return monthsOfDates[value - 1] ?? '';
  return value === NO_YEAR ? 'Без года' : `${value}`;
}

export function partChoices(
  part: DatePart,
  parts: DateParts,
  { thisYear, yearOptional }: { thisYear: number; yearOptional: boolean },
): Choice<number>[] {
  const count = { day: monthLength(parts), month: 12, year: thisYear - FIRST_YEAR + 1 }[part];
  const values = Array.from({ length: count }, (_, index) =>
    part === 'year' ? thisYear - index : index + 1,
  );
  if (part === 'year' && yearOptional) values.unshift(NO_YEAR);
  return values.map((value) => ({ value, title: partTitle(part, value) }));
}
