import { isAdultActivity, readablePlan } from '@/domain/activities/adultSubjects';
import { serverNow } from '@/domain/base/clocks';
import { inOneGo, withEntries } from '@/domain/base/copies';
import { type Edit, isEdit, isIdleEdit, withEdit } from '@/domain/base/edits';
import { localClock } from '@/domain/base/localTime';
import { sameContent } from '@/domain/base/sameContent';
import {
  calendarOccurrenceForDelivery,
  comingDay,
  eventScheduleLabel,
  isPast,
  latestDue,
  recurrenceOptions,
  repeats,
  validDate,
  validEventDate,
  validReminderLead,
  validTime,
} from '@/domain/calendar/calendarRules';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { calendarReminder, voice } from '@/domain/dialogue/dialogueTexts';
import { messageOf, messagesNamed, withMessage } from '@/domain/dialogue/messages';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import type { ActionOf, CalendarAction } from '@/store/actions';
import { withoutUnreadNews } from '@/store/dialogue/readMarks';
import { calendarPreference, hidesPairDate, personalCalendarEvent } from './calendarRecords';
import { restoreEvent } from './restoreCalendar';

const MINUTE = 60_000;
/** A reminder that is delivered later than this says in its text that it is late. */
const LATE = 60 * MINUTE;

/** The calendar, and what the dialogue tells about it: the partner learns when a plan is moved or cancelled. */
export function reduceDialogueCalendar(state: PairState, action: CalendarAction): PairState {
  const next = reduceCalendar(state, action);
  if (next === state) return state;
  switch (action.type) {
    case 'EVENT_SAVE':
      return announceMove(state, next, action, action.now ?? serverNow());
    case 'EVENT_DELETE':
      return announceCancellation(state, next, action.id, action.now ?? serverNow());
    default:
      return next;
  }
}

export function reduceCalendar(state: PairState, action: CalendarAction): PairState {
  switch (action.type) {
    case 'EVENT_SAVE':
      return saveEvent(state, action);
    case 'EVENT_DELETE':
      return deleteEvent(state, action.id);
    case 'EVENT_PREVIEW':
      return previewReminder(state, action.id, action.now ?? serverNow());
    case 'CALENDAR_REMINDER':
      return setReminder(state, action);
    case 'CALENDAR_REMINDERS':
      return switchReminders(state, action.enabled);
    case 'CALENDAR_TICK':
      return action.now === undefined ? state : inOneGo(() => deliverReminders(state, Number(action.now)));
    default:
      action satisfies never;
      return state;
  }
}

/** None when the active person may not read it. */
function findEvent({ sharedEvents, activePerson }: PairState, id: string): SharedEvent | undefined {
  const event = sharedEvents.find((each) => each.id === id);
  return event && canReadEntry(event, activePerson) ? event : undefined;
}

// --- Saving and deleting entries

function saveEvent(state: PairState, action: ActionOf<'EVENT_SAVE'>): PairState {
  const { activePerson, sharedEvents } = state;
  const time = action.now ?? serverNow();
  const given = restoreEvent(action.event);
  if (!given || !isComplete(given)) return state;

  // There is only one entry for each birthday and for the anniversary, and it keeps the id of its first save.
  const existing =
    sharedEvents.find(({ profileKey }) => profileKey && profileKey === given.profileKey) ??
    sharedEvents.find(({ id }) => id === given.id);
  if (!existing && isIdleEdit(action.edit)) return state;
  const event = existing && isEdit(action.edit) ? edited(existing, given, action.edit) : given;
  if (existing && !canReadEntry(existing, activePerson)) return state;
  const takesOver = existing && hidesPairDate({ ...existing, visibility: event.visibility }, activePerson);
  if (takesOver || hidesPairDate(event, activePerson)) return state;

  const content: SharedEvent = {
    ...contentOf(event),
    id: existing?.id ?? event.id,
    // A shared entry stays with whoever has made it, and a private one belongs to whoever has made it private.
    owner: existing && event.visibility !== 'private' ? existing.owner : activePerson,
  };

  let next = state;
  if (!existing || !sameContent(content, contentOf(existing))) {
    const saved: SharedEvent = {
      ...content,
      reminder: false,
      reminderFrom: time,
      ...(content.profileKey && action.to && { toPartner: true }),
      // There is one anniversary. So it belongs to whoever has set it last.
      ...(content.profileKey === 'anniversary' && { owner: activePerson }),
    };
    next = {
      ...state,
      sharedEvents: existing
        ? sharedEvents.map((each) => (each === existing ? saved : each))
        : [...sharedEvents, saved],
    };
    if (saved.profileKey === 'anniversary' && validDate(saved.isoDate)) next.togetherSince = saved.isoDate;
    const isHidden = existing && existing.visibility !== 'private' && saved.visibility === 'private';
    // The plan is now private, so messages about it that the partner hasn't read are removed. If they were only hidden,
    // they would show again after the plan is deleted.
    if (isHidden)
      next = withoutUnreadNews(next, ({ from, targetId }) => from === 'system' && targetId === saved.id);
  }
  if (event.reminder === undefined) return next;
  return setReminder(next, {
    type: 'CALENDAR_REMINDER',
    id: content.id,
    enabled: event.reminder,
    now: time,
  });
}

/** The stored entry with this person's changes. What the partner has changed in it meanwhile is kept. */
function edited(existing: SharedEvent, given: SharedEvent, edit: Edit): SharedEvent {
  const event = restoreEvent({ ...withEdit(existing, given, edit, 'note'), reminder: given.reminder });
  return event && isComplete(event) ? event : given;
}

function isComplete(event: SharedEvent): boolean {
  const { title, time, recurrence = 'none' } = event;
  return (
    title.trim() !== '' &&
    validEventDate(event) &&
    (!time || validTime(time)) &&
    recurrenceOptions.some(({ id }) => id === recurrence)
  );
}

/** The entry without its reminder, which each partner sets for themselves, and with the defaults written out. */
function contentOf({
  reminder: _,
  reminderFrom: _from,
  toPartner: _to,
  time,
  ...event
}: SharedEvent): SharedEvent {
  const { title, recurrence = 'none', kind = 'plan' } = event;
  return { ...event, title: title.trim(), ...(time && { time }), recurrence, kind };
}

function deleteEvent(state: PairState, id: string): PairState {
  const { activePerson, sharedEvents } = state;
  const event = findEvent(state, id);
  if (!event) return state;
  // Of a birthday there may be a second entry, which the partner has noted. What this person can't read stays.
  const gone = event.profileKey
    ? sharedEvents.filter((each) => each.profileKey === event.profileKey && canReadEntry(each, activePerson))
    : [event];
  const ids = gone.map((each) => each.id);
  const without = <Value>(values: Record<string, Value>, ...keys: string[]) =>
    Object.fromEntries(Object.entries(values).filter(([key]) => !keys.includes(key)));
  const { me, partner } = state.calendarPreferences;
  const notices = ids.flatMap((each) => [each, `me:${each}`, `partner:${each}`]);
  return {
    ...state,
    ...(event.profileKey === 'anniversary' && { togetherSince: '' }),
    sharedEvents: sharedEvents.filter((each) => !gone.includes(each)),
    calendarPreferences: { me: without(me, ...ids), partner: without(partner, ...ids) },
    calendarNotices: without(state.calendarNotices, ...notices),
  };
}

// --- Telling the partner that a plan was moved or cancelled

/** Whether a plan is for adults. Each message about it stores that, since the message stays when the plan is gone. */
const isAdultPlan = (state: PairState, { activity }: SharedEvent) =>
  isAdultActivity(state, activity?.id) || undefined;

const isPlanForBoth = ({ visibility, kind }: SharedEvent) => visibility !== 'private' && kind !== 'occasion';

function planForBoth({ sharedEvents }: PairState, id: string): SharedEvent | undefined {
  return sharedEvents.find((event) => event.id === id && isPlanForBoth(event));
}

const cancellationOf = (id: string) => `plan-cancel:${id}`;

function announceMove(
  before: PairState,
  after: PairState,
  { event: { id }, edit }: ActionOf<'EVENT_SAVE'>,
  time: number,
): PairState {
  const old = planForBoth(before, id);
  const plan = planForBoth(after, id);
  // If the plan is over now and wasn't before, the partner still expects it.
  if (!plan || (isPast(plan, time) && (!old || isPast(old, time)))) return after;
  const appointment = (event: SharedEvent) => {
    const { time: clock, recurrence, activity } = contentOf(event);
    return { day: comingDay(event, time), clock, recurrence, activity };
  };
  const [was, is] = [old && appointment(old), appointment(plan)];
  // Without `old`, the plan wasn't there before. A new plan isn't announced, unless the dialogue has told that it was
  // cancelled: then it also has to tell that the plan is back.
  const isNews = was ? !sameContent(was, is) : messageOf(before, cancellationOf(id)) !== undefined;
  if (!isNews) return after;
  // The card of a plan that was moved names only its day and time. So if it repeats more or less often, it has changed.
  const isMoved = was
    ? was.recurrence === is.recurrence && (was.clock !== is.clock || was.day !== is.day)
    : !edit || ['isoDate', 'time'].some((field) => edit.fields.includes(field));
  const schedule = [old && repeats(old) && !repeats(plan) && 'Один раз', eventScheduleLabel(plan, time)];
  const text = voice.planChanged(
    memberName(after),
    plan.title,
    schedule.filter(Boolean).join(' · '),
    isMoved,
  );
  // Every move is news, so each has a message of its own.
  return announce(after, plan, { key: `plan-change:${id}:${time}`, status: 'accepted' }, text, time);
}

function announceCancellation(before: PairState, after: PairState, id: string, time: number): PairState {
  const plan = planForBoth(before, id);
  if (!plan || isPast(plan, time)) return after;
  // The plan is gone, so nobody can find out later that it was for adults. If the partner has 18+ switched off, its
  // title is left out of the message right away.
  const { title } = readablePlan(after, plan, adultContentAllowed(after, otherPerson(after.activePerson)));
  const text = voice.planCancelled(memberName(after), title);
  return announce(after, plan, { key: cancellationOf(id), status: 'cancelled' }, text, time);
}

function announce(
  state: PairState,
  plan: SharedEvent,
  event: Pick<SystemEvent, 'key' | 'status'>,
  text: string,
  time: number,
): PairState {
  const { activePerson } = state;
  const message: Partial<ChatMessage> = {
    text,
    eventKind: 'calendar',
    targetId: plan.id,
    actor: activePerson,
    notificationFor: otherPerson(activePerson),
    adult: isAdultPlan(state, plan),
  };
  // "latest": if a plan is cancelled for the second time, its message comes last in the dialogue and is news again.
  return upsertDialogueEvent(state, { kind: 'plan', ...event }, message, time, 'latest');
}

// --- Setting and delivering reminders

function setReminder(state: PairState, action: ActionOf<'CALENDAR_REMINDER'>): PairState {
  const { id, enabled, time, leadMinutes, now = serverNow() } = action;
  const { activePerson, calendarPreferences } = state;
  const event = findEvent(state, id);
  if (!event || typeof enabled !== 'boolean') return state;
  if (time !== undefined && time !== '' && !validTime(time)) return state;
  if (leadMinutes !== undefined && !validReminderLead(leadMinutes)) return state;

  const { from: _, ...current } = calendarPreference(state, event, activePerson);
  let next: Omit<ReminderPreference, 'from'> = { ...current, enabled };
  if (leadMinutes !== undefined) next = { enabled, leadMinutes };
  // With an empty `time`, the reminder comes at the time of the entry itself.
  else if (time !== undefined) next = { enabled, time: time || undefined };
  if (sameContent(next, current)) return state;
  const own = { ...calendarPreferences[activePerson], [id]: { ...next, from: now } };
  return { ...state, calendarPreferences: { ...calendarPreferences, [activePerson]: own } };
}

function switchReminders(state: PairState, enabled: boolean): PairState {
  const { activePerson, calendarPreferences, calendarRemindersEnabled } = state;
  if (typeof enabled !== 'boolean' || enabled === calendarRemindersEnabled[activePerson]) return state;
  const next = {
    ...state,
    calendarRemindersEnabled: { ...calendarRemindersEnabled, [activePerson]: enabled },
  };
  if (!enabled) return next;
  // Reminders that fell due while they were switched off must not all come now. So `from` is the present time, and not
  // the time of the action, which may have waited for a connection.
  const from = serverNow();
  const own = Object.entries(calendarPreferences[activePerson]).map(([id, preference]) => [
    id,
    { ...preference, from },
  ]);
  next.calendarPreferences = { ...calendarPreferences, [activePerson]: Object.fromEntries(own) };
  return next;
}

/** Delivers for each entry at most one reminder: the latest that is due. */
function deliverReminders(state: PairState, now: number): PairState {
  const { activePerson, calendarStartedAt, calendarNotices } = state;
  const reminders = state.sharedEvents.flatMap((event) => {
    if (event.activity?.kind === 'checkin') return [];
    const view = personalCalendarEvent(state, event);
    const key = `${activePerson}:${event.id}`;
    const last = Number(calendarNotices[key]) || Number(calendarNotices[event.id]) || 0;
    const due = latestDue(view, now, Math.max(calendarStartedAt, view.reminderFrom, last));
    return due === null ? [] : { event, view, key, due, id: `calendar:${key}:${due}` };
  });
  // Asks for all these messages at once. The server loads a message only when it is asked for, and then runs the
  // reducer from the beginning: without this line, it would do so for each reminder.
  messagesNamed(state.messages, ...reminders.map(({ id }) => id));

  let next = state;
  for (const { event, view, key, due, id } of reminders) {
    next = { ...next, calendarNotices: withEntries(next.calendarNotices, { [key]: due }) };
    // For occasions and private entries, the phone itself shows a notification, and the dialogue says nothing.
    if (!isPlanForBoth(event)) continue;
    next = withReminder(next, event, now, {
      id,
      text: calendarReminder(view, now - due > LATE),
      scheduledFor: validReminderLead(view.reminderLeadMinutes)
        ? calendarOccurrenceForDelivery(view, due)
        : due,
    });
  }
  return next;
}

function previewReminder(state: PairState, id: string, time: number): PairState {
  const event = findEvent(state, id);
  if (!event || event.activity?.kind === 'checkin') return state;
  return withReminder(state, event, time, {
    id: `calendar-preview:${id}:${time}`,
    text: calendarReminder(event),
    reminderPreview: true,
  });
}

function withReminder(
  state: PairState,
  event: SharedEvent,
  time: number,
  message: Pick<ChatMessage, 'id' | 'text'> & Partial<ChatMessage>,
): PairState {
  if (messageOf(state, message.id)) return state;
  const reminder: ChatMessage = {
    from: 'system',
    time: localClock(time),
    createdAt: time,
    eventKind: 'calendar',
    targetId: event.id,
    scheduledEventId: event.id,
    notificationFor: state.activePerson,
    adult: isAdultPlan(state, event),
    ...message,
  };
  return withMessage(state, reminder);
}
