import type { DayStamp } from '@/domain/base/common';
import { addDays, currentTimeZone, dayStamp, localClock, timeOnDay } from '@/domain/base/localTime';
import { fields, fieldsOf } from '@/domain/base/shapes';
import { validDate, validTime } from '@/domain/calendar/calendarRules';
import type { DateSurpriseAction } from '@/store/actions';

export type DayAndTime = { day: DayStamp; time: string };

/** What the form of a secret date holds. */
export type SurprisePlan = {
  meeting: DayAndTime;
  preparation: string;
  /** When the partner is told. */
  sending: DayAndTime;
};

const momentOf = ({ day, time }: DayAndTime) => timeOnDay(day, time);

/** Tomorrow at this time, told at once. */
export function firstSurprisePlan(now: number): SurprisePlan {
  const time = localClock(now);
  const today = dayStamp(now);
  return { meeting: { day: addDays(today, 1), time }, preparation: '', sending: { day: today, time } };
}

const isTime = fields<DayAndTime>({ day: validDate, time: validTime });

/** Keeps of the times that were chosen for an unsent plan those that still lie ahead. */
export function timesToCome(kept: unknown, now: number): Partial<Pick<SurprisePlan, 'meeting' | 'sending'>> {
  const { meeting, sending } = fieldsOf(kept);
  const liesAhead = (time: unknown): time is DayAndTime => isTime(time) && momentOf(time) > now;
  return { ...(liesAhead(meeting) && { meeting }), ...(liesAhead(sending) && { sending }) };
}

/** Why the plan can't be sent, for whoever has made it. A time of sending that has passed today means at once. */
export function surprisePlanFault({ meeting, sending }: SurprisePlan, now: number): string | undefined {
  const meetAt = validDate(meeting.day) && validTime(meeting.time) ? momentOf(meeting) : Number.NaN;
  const sendAt = momentOf(sending);
  if (!(meetAt > now)) return 'Время встречи уже прошло.';
  if (!(sendAt <= meetAt)) return 'Приглашение придёт позже встречи.';
  if (!(sendAt > now || sending.day === dayStamp(now))) return 'Время отправки уже прошло.';
  return undefined;
}

export function surpriseAction(
  { meeting, preparation, sending }: SurprisePlan,
  { id, materialId }: Pick<DateSurpriseAction, 'id' | 'materialId'>,
  now: number,
): DateSurpriseAction {
  const remindAt = momentOf(sending);
  return {
    type: 'DATE_SURPRISE_CREATE',
    id,
    materialId,
    scheduledAt: momentOf(meeting),
    preparation,
    leadMinutes: null,
    ...(remindAt > now && { remindAt }),
    timezone: currentTimeZone(),
  };
}
