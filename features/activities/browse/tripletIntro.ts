import { serverNow } from '@/domain/base/clocks';
import type { DayStamp } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { fieldsOf, isText } from '@/domain/base/shapes';

/**
 * The `days` on which a person has seen the introduction to series: materials that are answered in a row. It shows once
 * a day, on three days, unless the person dismisses it.
 */
export type TripletIntro = { days: DayStamp[]; dismissed: boolean };

const INTRO_DAYS = 3;

const firstDays = (days: DayStamp[]) => [...new Set(days)].slice(0, INTRO_DAYS);

export function readTripletIntro(text?: string | null): TripletIntro {
  try {
    const { days, dismissed } = fieldsOf(JSON.parse(text || 'null'));
    const texts = Array.isArray(days) ? days.filter(isText) : [];
    return {
      days: firstDays(texts.filter((day) => /^\d{4}-\d\d-\d\d$/.test(day))),
      dismissed: dismissed === true,
    };
  } catch {
    return { days: [], dismissed: false };
  }
}

export function shouldShowTripletIntro(
  { days, dismissed }: TripletIntro,
  now: number = serverNow(),
): boolean {
  return !dismissed && days.length < INTRO_DAYS && !days.includes(dayStamp(now));
}

export function seenTripletIntro(intro: TripletIntro, now: number = serverNow()): TripletIntro {
  return { ...intro, days: firstDays([...intro.days, dayStamp(now)]) };
}
