import { fields, isText, oneOf, optional, whole } from '@/domain/base/shapes';
import {
  comingDay,
  occursOn,
  recurrenceOptions,
  validDate,
  validReminderLead,
} from '@/domain/calendar/calendarRules';
import type { PlannedActivity, SharedEvent } from '@/domain/records/calendar';
import type { DayStamp } from '@/domain/records/pairState';
import type { EventForm, ReminderLead } from './eventForm';
import { type DateParts, dateInputOf } from './occasionDate';

/** What somebody has filled in so far in the form of a calendar entry. Fields that they haven't touched are absent. */
export type EventChoices = Partial<Pick<SharedEvent, 'title' | 'note' | 'recurrence'>> & {
  /** Empty when the time was removed. */
  time?: string;
  activity?: PlannedActivity | null;
  lead?: ReminderLead;
  /** The day of a plan. */
  day?: DayStamp;
  /** The date of an occasion, which may be half chosen. */
  parts?: DateParts;
  /** The title and the note as they were before this person rewrote them. The partner may have changed them since. */
  before?: Words;
};

type Words = Partial<Pick<SharedEvent, 'title' | 'note'>>;

export const eventDraftKey = (id: string) => `draft:event:${id}`;

const isPart = optional(whole(0));

const areChoices = fields<EventChoices>({
  title: optional(isText),
  note: optional(isText),
  recurrence: optional(oneOf(...recurrenceOptions.map(({ id }) => id))),
  time: optional(isText),
  activity: (value) => !value || fields<PlannedActivity>({ id: isText, title: optional(isText) })(value),
  lead: optional((value) => value === 'off' || validReminderLead(value)),
  day: optional(validDate),
  parts: optional(fields<DateParts>({ day: isPart, month: isPart, year: isPart })),
  before: optional(fields<Words>({ title: optional(isText), note: optional(isText) })),
});

const words = ['title', 'note', 'before'];

/**
 * The kept choices that go back into the form. For an existing entry, these are only its texts: if the form showed an
 * unsaved day or time, the person would think that the entry had been moved. For a new entry, all choices go back,
 * except for a day that is over by now.
 */
export function restoreEventChoices(kept: unknown, existing: boolean, today: DayStamp): EventChoices {
  if (!areChoices(kept)) return {};
  const holds = ([name, choice]: [string, unknown]) =>
    existing ? words.includes(name) : name !== 'day' || String(choice) >= today;
  return Object.fromEntries(Object.entries(kept).filter(holds));
}

/**
 * The choices that come from typing `words`. They also keep, in `before`, the texts that these words replace.
 *
 * @param entry as the pair has it now
 */
export function writing(words: Words, entry: SharedEvent, { before }: EventChoices): EventChoices {
  const replaced = Object.keys(words).map((name) => [name, entry[name as keyof Words] ?? '']);
  return { ...words, before: { ...Object.fromEntries(replaced), ...before } };
}

/** The entry with its title and note as they were before this person rewrote them. */
export function withWordsBefore(now: SharedEvent, { before = {} }: EventChoices): SharedEvent {
  const { title = now.title, note = now.note } = before;
  return { ...now, title, note: note || undefined };
}

/** @param form as it was before anything was chosen */
export function withChoices(form: EventForm, choices: EventChoices, now: number): EventForm {
  const { lead = form.lead, day, parts, activity, before: _, ...fieldsOfEvent } = choices;
  const event = { ...form.event, ...fieldsOfEvent };
  const coming = comingDay({ ...form.event, time: event.time }, now);
  const chosen = day ?? coming;
  // The form shows the coming day, and the plan still takes place then, however often it repeats now. If it does so with
  // its first day, it keeps that one: a plan for the 31st of each month would otherwise move to the 30th.
  const isKept = chosen === coming && (event.kind === 'occasion' || occursOn(event, coming));
  return {
    event: activity === undefined ? event : { ...event, activity: activity ?? undefined },
    dateInput: parts ? dateInputOf(parts) : isKept ? form.dateInput : chosen,
    lead,
  };
}
