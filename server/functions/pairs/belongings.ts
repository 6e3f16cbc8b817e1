import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import type { DateSurprise } from '@/domain/records/dates';
import type { Note } from '@/domain/records/notes';
import type { PairState } from '@/domain/records/pairState';
import { newSwitches, type SharedState, type Switches } from './sharedState';

/** What goes along with a person when they change pairs. Everything else belongs to the pair. */
export type Belongings = {
  /** The slot in which it was packed: records name their owner by it. */
  slot: Person;
  notes: Note[];
  /** With their birthday: what they have corrected about it holds wherever they are. */
  events: SharedEvent[];
  /** For these events. */
  reminders: Record<string, ReminderPreference>;
  /** What they have refused or allowed must hold in the next pair, too. */
  adult: PairState['activitySpark']['adult'][Person];
  ai: PairState['aiPreferences'][Person];
  switches: Switches;
  /** Secret dates of which nobody has heard yet. They are for whoever will be there. */
  surprises: DateSurprise[];
};

export const isPrivateTo = (slot: Person) => (entry: { visibility?: unknown; owner?: unknown }) =>
  entry.visibility === 'private' && entry.owner === slot;

/** Their private entries, and their birthday. */
export const isOwnEvent = (slot: Person) => (event: SharedEvent) =>
  isPrivateTo(slot)(event) || event.profileKey === `birthday:${slot}`;

export function packBelongings(state: SharedState, slot: Person): Belongings {
  const events = state.sharedEvents.filter(isOwnEvent(slot));
  const ids = new Set(events.map(({ id }) => id));
  const reminders = Object.entries(state.calendarPreferences[slot]).filter(([id]) => ids.has(id));
  return {
    slot,
    notes: state.notes.filter(isPrivateTo(slot)),
    events,
    reminders: Object.fromEntries(reminders),
    adult: state.activitySpark.adult[slot],
    ai: state.aiPreferences[slot],
    switches: state.switches[slot],
    surprises: state.dateSurprises.filter(isWaitingOf(slot)),
  };
}

const isWaitingOf =
  (slot: Person) =>
  ({ createdBy, notifiedAt }: DateSurprise) =>
    createdBy === slot && notifiedAt === undefined;

/** The state without them, for whoever stays. */
export function withoutBelongings(state: SharedState, slot: Person): SharedState {
  const isPrivate = isPrivateTo(slot);
  const isOwn = isOwnEvent(slot);
  const ids = new Set(state.sharedEvents.filter(isOwn).map(({ id }) => id));
  const { [slot]: _consent, ...aiPreferences } = state.aiPreferences;
  const preferences = Object.entries(state.calendarPreferences[slot]).filter(([id]) => !ids.has(id));
  const notices = Object.entries(state.calendarNotices).filter(
    ([key]) => !ids.has(key.replace(`${slot}:`, '')),
  );
  return {
    ...state,
    notes: state.notes.filter((note) => !isPrivate(note)),
    sharedEvents: state.sharedEvents.filter((event) => !isOwn(event)),
    calendarPreferences: { ...state.calendarPreferences, [slot]: Object.fromEntries(preferences) },
    calendarNotices: Object.fromEntries(notices),
    activitySpark: { ...state.activitySpark, adult: { ...state.activitySpark.adult, [slot]: 'ask' } },
    aiPreferences,
    switches: { ...state.switches, [slot]: newSwitches() },
    dateSurprises: state.dateSurprises.filter((surprise) => !isWaitingOf(slot)(surprise)),
  };
}

/** The ids of birthdays, and of wishes that were an answer, end with the slot of whose they are. */
export function renamed(id: string, moved: boolean): string {
  const person = /:(me|partner)$/.exec(id)?.[1];
  return moved && person ? id.replace(/(me|partner)$/, otherPerson(person as Person)) : id;
}

/** Puts them into the slot that their owner has now, in place of what earlier versions have left there. */
export function unpackBelongings(target: SharedState, slot: Person, belongings: Belongings): SharedState {
  const state = withoutBelongings(target, slot);
  const moved = belongings.slot !== slot;
  const events = belongings.events.map((event): SharedEvent => {
    const profileKey = event.profileKey && (renamed(event.profileKey, moved) as SharedEvent['profileKey']);
    const owner = event.owner && { owner: slot };
    return { ...event, id: renamed(event.id, moved), ...owner, ...(profileKey && { profileKey }) };
  });
  const notes = belongings.notes.map((note) => ({ ...note, owner: slot }));
  const dates = new Set(events.flatMap(({ profileKey }) => profileKey ?? []));
  const standingEvents = state.sharedEvents.filter(({ profileKey }) => !profileKey || !dates.has(profileKey));
  const noteId = freeIds(state.notes, notes, slot);
  const eventId = freeIds(standingEvents, events, slot);
  const reminders = Object.entries(belongings.reminders).map(([id, reminder]) => [
    eventId(renamed(id, moved)),
    reminder,
  ]);
  const { calendarPreferences, activitySpark, aiPreferences, switches } = state;
  return {
    ...state,
    notes: [...notes.map((note) => ({ ...note, id: noteId(note.id) })), ...state.notes],
    sharedEvents: [...standingEvents, ...events.map((event) => ({ ...event, id: eventId(event.id) }))],
    calendarPreferences: {
      ...calendarPreferences,
      [slot]: { ...calendarPreferences[slot], ...Object.fromEntries(reminders) },
    },
    activitySpark: { ...activitySpark, adult: { ...activitySpark.adult, [slot]: belongings.adult } },
    aiPreferences: belongings.ai ? { ...aiPreferences, [slot]: belongings.ai } : aiPreferences,
    switches: { ...switches, [slot]: belongings.switches },
    dateSurprises: [
      ...state.dateSurprises,
      ...belongings.surprises.map((surprise) => ({ ...surprise, createdBy: slot })),
    ],
  };
}

type Named = { id: string };

const idsOf = (entries: Named[]) => new Set(entries.map(({ id }) => id));

/** Gives brought entries ids that are still free: a search for an id finds only the first entry that has it. */
export function freeIds(standing: Named[], brought: Named[], slot: Person): (id: string) => string {
  const [taken, own] = [idsOf(standing), idsOf(brought)];
  return (id) => {
    let free = id;
    while (taken.has(free) || (free !== id && own.has(free))) free += `~${slot}`;
    return free;
  };
}
