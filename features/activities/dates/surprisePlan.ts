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
  /** When the partner gets the invitation. */
  sending: DayAndTime;
};

const momentOf = ({ day, time }: DayAndTime) => timeOnDay(day, time);

/** The plan with which the form opens: a date tomorrow at this time, with the invitation sent at once. */
export function firstSurprisePlan(now: number): SurprisePlan {
  const time = localClock(now);
  const today = dayStamp(now);
  return { meeting: { day: addDays(today, 1), time }, preparation: '', sending: { day: today, time } };
}

const isTime = fields<DayAndTime>({ day: validDate, time: validTime });

/** Of the times that were chosen in the form and never sent, those that are still to come. */
export function timesToCome(kept: unknown, now: number): Partial<Pick<SurprisePlan, 'meeting' | 'sending'>> {
  const { meeting, sending } = fieldsOf(kept);
  const liesAhead = (time: unknown): time is DayAndTime => isTime(time) && momentOf(time) > now;
  return { ...(liesAhead(meeting) && { meeting }), ...(liesAhead(sending) && { sending }) };
}

/**
 * Why the plan can't be sent, in words for the person. If the invitation was due earlier today, the plan can still be
 * sent: the partner then gets the invitation at once.
 */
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
