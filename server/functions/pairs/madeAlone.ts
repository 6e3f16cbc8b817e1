import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import { withOccasion } from '@/domain/space/readableMoments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import { distinctCategories } from '@/domain/space/wishes';
import { MOST_TOGETHER, normalizeAliasWords } from '@/store/games/ownAliasWords';
import { freeIds, isOwnEvent, isPrivateTo, renamed } from './belongings';
import { newSharedState, type SharedState } from './sharedState';

/** All of these come along, or stay as they are in a new pair. */
const fields = [
  'notes',
  'wishes',
  'wishCategories',
  'wishBoard',
  'memories',
  'savedMoments',
  'sharedEvents',
  'calendarPreferences',
  'favoriteActivities',
  'savedDates',
  'aliasWords',
  'personalNuances',
  'moods',
  'togetherSince',
] as const satisfies (keyof SharedState)[];

/**
 * What a person has made while nobody else was there. It moves into the pair, for both: they made it for the two of them.
 * It is not copied, or it would come a second time and cover what has become of it. What is private goes with their
 * belongings, and the talk with oneself stays behind.
 */
export type MadeAlone = {
  /** The slot in which it was made. */
  slot: Person;
} & Pick<SharedState, (typeof fields)[number]>;

export function packMadeAlone(state: SharedState, slot: Person): MadeAlone {
  const isShared = (entry: { visibility?: unknown; owner?: unknown }) => !isPrivateTo(slot)(entry);
  // Copying looks into every field. So one that isn't read yet throws `Missing` here, and not somewhere later.
  return {
    slot,
    notes: state.notes.filter(isShared),
    wishes: [...state.wishes],
    wishCategories: { ...state.wishCategories },
    wishBoard: [...state.wishBoard],
    memories: state.memories.filter(isShared),
    savedMoments: state.savedMoments.map((moment) => withOccasion(state, moment)),
    sharedEvents: state.sharedEvents.filter((event) => !isOwnEvent(slot)(event)),
    calendarPreferences: { ...state.calendarPreferences },
    favoriteActivities: [...state.favoriteActivities],
    savedDates: [...state.savedDates],
    aliasWords: state.aliasWords && [...state.aliasWords],
    personalNuances: { ...state.personalNuances },
    moods: { ...state.moods },
    togetherSince: state.togetherSince,
  };
}

/** What stays behind once that and the belongings are packed. */
export function withoutMadeAlone(state: SharedState): SharedState {
  const fresh = newSharedState(0);
  return { ...state, ...Object.fromEntries(fields.map((field) => [field, fresh[field]])) };
}

/** The pair's state with it. Of what both have, the newer holds. */
export function withMadeAlone(state: SharedState, slot: Person, made: MadeAlone): SharedState {
  const moved = made.slot !== slot;
  const person = (who: Person): Person => (moved ? otherPerson(who) : who);
  const owned = <Entry extends { owner?: Person }>(entry: Entry): Entry =>
    entry.owner ? { ...entry, owner: person(entry.owner) } : entry;

  const events = made.sharedEvents
    .map((event): SharedEvent => {
      const { id, profileKey } = event;
      const key = profileKey && (renamed(profileKey, moved) as SharedEvent['profileKey']);
      return { ...owned(event), id: renamed(id, moved), ...(key && { profileKey: key }) };
    })
    .filter(
      ({ profileKey }) => !profileKey || !state.sharedEvents.some((event) => event.profileKey === profileKey),
    );
  const plans = together(state.sharedEvents, events, slot, 'last');
  const dates = new Set(events.map(({ id }) => id));
  const reminders = Object.entries(made.calendarPreferences[made.slot])
    .filter(([id]) => dates.has(renamed(id, moved)))
    .map(([id, reminder]) => [plans.idOf(renamed(id, moved)), reminder]);

  const wishes = together(
    state.wishes,
    made.wishes.map((wish) => ({
      ...owned(wish),
      id: renamed(wish.id, moved),
      ...(wish.author && { author: person(wish.author) }),
    })),
    slot,
  );
  const wishId = (id: string) => wishes.idOf(renamed(id, moved));
  const memories = together(
    state.memories,
    // The message that a photo was sent with stays behind.
    made.memories.map(({ sourceMessageId: _, ...memory }) => owned(memory)),
    slot,
  );
  const standing = new Map(state.savedMoments.map((moment) => [moment.id, moment]));
  const moments = made.savedMoments.map((moment) => {
    const answers = Object.entries(moment.answers).map(([who, answer]) => [person(who as Person), answer]);
    const { kind, id } = moment.source;
    const subject = kind === 'wish' ? { ...moment.source, id: wishId(id) } : moment.source;
    const momentId = savedMomentId(subject);
    // Both may have kept something of the same date, each in their own words.
    const other = standing.get(momentId);
    const source = other && isAnother(other, moment) ? apartSource(momentId, slot) : subject;
    return {
      ...moment,
      id: savedMomentId(source),
      source,
      owner: person(moment.owner),
      answers: Object.fromEntries(answers),
      mediaIds: moment.mediaIds.map(memories.idOf),
    };
  });

  const pinned = new Set(state.wishBoard.map((item) => item.wishId));
  const favourites = new Map(
    [
      ...state.favoriteActivities,
      ...made.favoriteActivities.map((item) => (item.by ? { ...item, by: person(item.by) } : item)),
    ].map((item) => [`${item.kind}:${item.id}`, item]),
  );
  const favoriteActivities = [...favourites.values()];
  const words = [...(state.aliasWords ?? []), ...(made.aliasWords ?? [])];
  const nuances = newer(made.personalNuances[made.slot], state.personalNuances[slot], 'updatedAt');
  return {
    ...state,
    notes: together(state.notes, made.notes.map(owned), slot).all,
    wishes: wishes.all,
    wishCategories: {
      ...state.wishCategories,
      [slot]: distinctCategories([...state.wishCategories[slot], ...made.wishCategories[made.slot]]),
    },
    wishBoard: [
      ...state.wishBoard,
      ...made.wishBoard
        .map((item) => ({ ...item, wishId: wishId(item.wishId) }))
        .filter((item) => !pinned.has(item.wishId)),
    ],
    memories: memories.all,
    savedMoments: together(state.savedMoments, moments, slot).all,
    sharedEvents: plans.all,
    calendarPreferences: {
      ...state.calendarPreferences,
      [slot]: { ...state.calendarPreferences[slot], ...Object.fromEntries(reminders) },
    },
    favoriteActivities,
    savedDates: favoriteActivities.filter(({ kind }) => kind === 'date').map(({ id }) => id),
    ...(words.length > 0 && { aliasWords: normalizeAliasWords(words, MOST_TOGETHER) }),
    personalNuances: nuances ? { ...state.personalNuances, [slot]: nuances } : state.personalNuances,
    moods: { ...state.moods, [slot]: newer(made.moods[made.slot], state.moods[slot], 'at') ?? null },
    togetherSince: state.togetherSince || made.togetherSince,
  };
}

function newer<Time extends string, Entry extends Record<Time, number>>(
  brought: Entry | null | undefined,
  standing: Entry | null | undefined,
  time: Time,
): Entry | null | undefined {
  if (!brought || !standing) return brought ?? standing;
  return brought[time] > standing[time] ? brought : standing;
}

type Entry = { id: string; createdAt?: number };

/** Earlier versions have copied records: one that was made at the same moment is an old version of what stands there. */
const isAnother = (standing: Entry, brought: Entry) => standing.createdAt !== brought.createdAt;

/** Each record once. Another one under the same id stands beside it, and what leads to it has to ask for its new id. */
function together<Each extends Entry>(
  there: Each[],
  brought: Each[],
  slot: Person,
  place: 'by age' | 'last' = 'by age',
) {
  const known = new Map(there.map((entry) => [entry.id, entry]));
  const fresh = brought.filter((entry) => {
    const standing = known.get(entry.id);
    return !standing || isAnother(standing, entry);
  });
  const free = freeIds(there, fresh, slot);
  const added = new Set(fresh.map(({ id }) => id));
  const idOf = (id: string) => (added.has(id) ? free(id) : id);
  if (fresh.length === 0) return { all: there, idOf };
  const all = [...there, ...fresh.map((entry) => ({ ...entry, id: idOf(entry.id) }))];
  if (place === 'by age') all.sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0));
  return { all, idOf };
}
