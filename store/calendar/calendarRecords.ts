import { sameContent } from '@/domain/base/sameContent';
import { occursOn, validReminderLead } from '@/domain/calendar/calendarRules';
import type {
  PersonalCalendarEvent,
  PlannedActivity,
  ReminderPreference,
  SharedEvent,
} from '@/domain/records/calendar';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { nextSessionId } from '@/store/sessions/beginnings';

/** The calendar is shared, the reminders are each partner's own. */

const DEFAULT_REMINDER = '10:00';

export function calendarPreference(
  state: Pick<PairState, 'calendarPreferences'>,
  event: Pick<SharedEvent, 'id'>,
  person: Person,
): ReminderPreference {
  const preferences = state.calendarPreferences[person];
  const own = Object.hasOwn(preferences, event.id) ? preferences[event.id] : undefined;
  return own ?? { enabled: false, from: 0 };
}

/** An entry as one partner gets it, with the reminders that this partner wants. */
export function personalCalendarEvent(
  state: Pick<PairState, 'activePerson' | 'calendarPreferences' | 'calendarRemindersEnabled'>,
  event: SharedEvent,
  person: Person = state.activePerson,
): PersonalCalendarEvent {
  const { enabled, time, leadMinutes, from } = calendarPreference(state, event, person);
  const wanted = state.calendarRemindersEnabled[person] !== false && enabled;
  return {
    ...event,
    reminderTime: time || event.time || DEFAULT_REMINDER,
    // Set even when undefined, so that it replaces a field of this name in the stored entry: each partner has their
    // own.
    reminderLeadMinutes: validReminderLead(leadMinutes) ? leadMinutes : undefined,
    // The anniversary and birthdays always remind, since nobody should miss them.
    reminder: canReadEntry(event, person) && (Boolean(event.profileKey) || wanted),
    reminderFrom: Math.max(event.reminderFrom ?? 0, from),
  };
}

/** The entries of a day that the active person may read: first occasions, then plans in the order of their times. */
export function calendarDayEvents(
  state: Pick<PairState, 'activePerson' | 'sharedEvents'>,
  day: DayStamp,
): SharedEvent[] {
  const place = ({ kind, time }: SharedEvent) => (kind === 'occasion' ? '0' : '1') + (time || '99:99');
  return state.sharedEvents
    .filter((event) => canReadEntry(event, state.activePerson) && occursOn(event, day))
    .sort((a, b) => {
      const [first, second] = [place(a), place(b)];
      if (first !== second) return first < second ? -1 : 1;
      return a.title.localeCompare(b.title, 'ru');
    });
}

/**
 * Whether a private entry would hide the anniversary or the partner's birthday. The partner could then neither see nor
 * correct it. Only a person's own birthday may be private.
 */
export function hidesPairDate({ id, profileKey, visibility }: SharedEvent, person: Person): boolean {
  const keys = [profileKey, /^pair-date:([^~]+)/.exec(id)?.[1]];
  return visibility === 'private' && keys.some((key) => key && key !== `birthday:${person}`);
}

/**
 * The id of a new plan for an activity. If both plan it for the same day at once, both phones give it the same id.
 *
 * @param known the calendar as the person saw it when they began to plan
 */
export function newPlanId(
  known: Pick<PairState, 'sharedEvents' | 'calendarStartedAt'>,
  plan: SharedEvent,
): string {
  const subjectOf = ({ activity, isoDate }: SharedEvent) =>
    [`${activity?.kind}`, `${activity?.id}`, isoDate] as const;
  const appointmentOf = (event: SharedEvent) => [...subjectOf(event), event.time, event.recurrence ?? 'none'];
  const { sharedEvents, calendarStartedAt } = known;
  const same = sharedEvents.find(
    (event) => event.visibility !== 'private' && sameContent(appointmentOf(event), appointmentOf(plan)),
  );
  // With `calendarStartedAt` in it, the id differs from that of the same plan in another calendar, such as the one that
  // the partner had before the two became a pair.
  return same?.id ?? nextSessionId(sharedEvents, 'plan', String(calendarStartedAt), ...subjectOf(plan));
}

/** The activity that a plan is for. None for a check-in, since these were removed and can't be opened. */
export function plannedActivity({ activity }: Pick<SharedEvent, 'activity'>): PlannedActivity | undefined {
  return activity?.kind === 'checkin' ? undefined : activity;
}
