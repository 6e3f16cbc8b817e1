import { type Edit, editBetween } from '@/domain/base/edits';
import { formatLocal, noonOfDay } from '@/domain/base/localTime';
import { sameContent } from '@/domain/base/sameContent';
import {
  calendarDateInput,
  calendarDateLabel,
  nextOccurrences,
  parseCalendarDate,
  recurrenceOptions,
  reminderLeadLabel,
  reminderLeadOptions,
  validReminderLead,
  validTime,
} from '@/domain/calendar/calendarRules';
import { categoryEnabled } from '@/domain/dialogue/notifications';
import { countedNoun } from '@/domain/language/countedNoun';
import type { Recurrence, SharedEvent } from '@/domain/records/calendar';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import { planFields } from '@/domain/records/writtenFields';
import { calendarPreference } from '@/store/calendar/calendarRecords';

type Kind = NonNullable<SharedEvent['kind']>;

export type EventForm = {
  event: SharedEvent & { kind: Kind; recurrence: Recurrence };
  /** A whole date, day and month alone, or empty: see `parseCalendarDate`. */
  dateInput: string;
  /** Without one, the person's reminder stays as it is stored. */
  lead?: ReminderLead;
};

/** How long before the event this person is reminded, in minutes. The partner chooses this for themselves. */
export type ReminderLead = number | 'off';

export type Choice<Value> = { value: Value; title: string };

const HOUR = 60;
const DAY = 24 * HOUR;

export function startEventForm(
  state: Pick<PairState, 'activePerson' | 'calendarPreferences'>,
  initial: SharedEvent,
  existing: boolean,
): EventForm {
  const kind = initial.kind === 'occasion' ? 'occasion' : 'plan';
  const { enabled, leadMinutes: stored } = calendarPreference(state, initial, state.activePerson);
  const usual = kind === 'occasion' ? DAY : HOUR;
  const isOff = existing && !enabled && canBeOff(initial);
  return {
    event: { ...initial, kind, recurrence: initial.recurrence ?? 'none' },
    dateInput: calendarDateInput(initial),
    lead: isOff ? 'off' : validReminderLead(stored) ? stored : existing ? undefined : usual,
  };
}

/** Only the reminders of the birthdays and the anniversary, which have a `profileKey`, can't be switched off. */
const canBeOff = ({ profileKey }: SharedEvent) => profileKey === undefined;

// --- What the form of a calendar entry shows

const leads: Record<Kind, Choice<number>[]> = {
  plan: reminderLeadOptions.map(({ minutes, title }) => ({ value: minutes, title })),
  occasion: [1, 2, 3, 4, 5, 6, 7].map((days) => ({
    value: days * DAY,
    title: `${days} ${countedNoun(days, 'день', 'дня', 'дней')}`,
  })),
};

const off: Choice<ReminderLead> = { value: 'off', title: 'Не напоминать' };

export const leadChoices = ({ event }: EventForm): Choice<ReminderLead>[] =>
  canBeOff(event) ? [off, ...leads[event.kind]] : leads[event.kind];

export const recurrenceChoices: Choice<Recurrence>[] = recurrenceOptions.map(({ id, title }) => ({
  value: id,
  title: id === 'none' ? 'Не повторять' : title,
}));

export function leadLabel({ event, lead }: EventForm): string {
  if (lead === undefined) return 'В день события';
  if (lead === 'off') return off.title;
  return leads[event.kind].find(({ value }) => value === lead)?.title ?? reminderLeadLabel(lead);
}

/** A date without a year can only come every year. */
export function shownRecurrence({ event, dateInput }: EventForm): Recurrence {
  return parseCalendarDate(dateInput)?.monthDay ? 'yearly' : event.recurrence;
}

export function dateLabel(dateInput: string, today: DayStamp): string {
  const date = parseCalendarDate(dateInput);
  if (!date) return 'Выбрать дату';
  if (date.monthDay)
    return formatLocal(noonOfDay(`2000-${date.monthDay}`), { day: 'numeric', month: 'long' });
  return calendarDateLabel(date.isoDate, noonOfDay(today), true);
}

/** Whether the date of a birthday or of the anniversary is in the future. Such a date can't be saved. */
export function liesAhead({ event, dateInput }: EventForm, today: DayStamp): boolean {
  return event.profileKey !== undefined && (parseCalendarDate(dateInput)?.isoDate ?? '') > today;
}

/** Tells the person why no reminder will come. Undefined if one will, or if they want none. */
export function reminderProblem(
  form: EventForm,
  reminders: PairState['reminders'],
  now: number,
): string | undefined {
  const date = parseCalendarDate(form.dateInput);
  const { event, lead: reminderLeadMinutes } = form;
  if (!date || reminderLeadMinutes === 'off') return undefined;
  if (!categoryEnabled(reminders, 'pushCalendar')) {
    return 'Уведомление не придёт: «Даты и планы» выключены в профиле.';
  }
  const schedule = { ...event, ...date, recurrence: shownRecurrence(form), reminderLeadMinutes };
  const comes = nextOccurrences(schedule, now, 1).length > 0;
  return comes ? undefined : 'Напоминание уже не придёт: его время прошло.';
}

/** The day that is selected when the calendar opens: today, if the entry has no date yet. */
export function selectedDay(dateInput: string, today: DayStamp): DayStamp {
  const date = parseCalendarDate(dateInput);
  if (!date) return today;
  return date.monthDay ? `${today.slice(0, 'YYYY'.length)}-${date.monthDay}` : date.isoDate;
}

// --- Saving a calendar entry

/** These fields only make sense together: if the person changes one of them, all of them are saved. */
const whenFields = ['isoDate', 'monthDay', 'time', 'recurrence', 'kind'] as const;

export function eventEdit(before: SharedEvent, after: SharedEvent): Edit {
  const normal = { ...before, kind: before.kind ?? 'plan', recurrence: before.recurrence ?? 'none' };
  const moved = whenFields.some(
    (field) => !sameContent(normal[field] || undefined, after[field] || undefined),
  );
  const edit = editBetween(before, after, planFields);
  return moved ? { ...edit, fields: [...edit.fields, 'date', ...whenFields] } : edit;
}

/**
 * The edit for a new plan of an activity. If both partners do this at once, with the same activity and day, the
 * second save sets the time and recurrence, and keeps the texts.
 */
export const planningEdit: Edit = { fields: ['date', ...whenFields], words: {}, isNew: true };

/** The entry to store, or what the person has yet to do for it. */
export function finishEvent(form: EventForm, today: DayStamp): { event: SharedEvent } | { missing: string } {
  const { monthDay: _, ...event } = form.event;
  const title = event.title.trim();
  const date = parseCalendarDate(form.dateInput);
  const isPlan = event.kind === 'plan';
  if (!title) return { missing: 'Укажи название.' };
  if (!date || (isPlan && date.monthDay)) return { missing: 'Выбери дату.' };
  if (isPlan && event.time && !validTime(event.time)) return { missing: 'Выбери время.' };
  return {
    event: {
      ...event,
      ...date,
      title,
      time: (isPlan && event.time) || undefined,
      date: dateLabel(form.dateInput, today),
      recurrence: shownRecurrence(form),
      note: event.note?.trim() || undefined,
      reminder: form.lead !== 'off',
    },
  };
}
