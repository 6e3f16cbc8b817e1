import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import { savedMomentId } from '@/domain/space/savedMomentId';
import { distinctCategories } from '@/domain/space/wishes';
import { MOST_TOGETHER } from '@/store/games/ownAliasWords';
import { isPrivateTo, renamed } from './belongings';
import type { SharedState } from './sharedState';

/**
 * What a person has made before they had a partner. It comes along into the pair, for both: they wrote it for the
 * two of them. What is private goes with their belongings, and the talk with oneself stays behind.
 */
export type MadeAlone = {
  /** The slot in which it was made. */
  slot: Person;
} & Pick<
  SharedState,
  | 'notes'
  | 'wishes'
  | 'wishCategories'
  | 'wishBoard'
  | 'memories'
  | 'savedMoments'
  | 'sharedEvents'
  | 'calendarPreferences'
  | 'favoriteActivities'
  | 'aliasWords'
  | 'personalNuances'
  | 'moods'
  | 'togetherSince'
>;

export function packMadeAlone(state: SharedState, slot: Person): MadeAlone {
  const isShared = (entry: { visibility?: unknown; owner?: unknown }) => !isPrivateTo(slot)(entry);
  // Copied, since a field that has not been read yet would be missed only later.
  return {
    slot,
    notes: state.notes.filter(isShared),
    wishes: [...state.wishes],
    wishCategories: { ...state.wishCategories },
    wishBoard: [...state.wishBoard],
    memories: state.memories.filter(isShared),
    savedMoments: [...state.savedMoments],
    sharedEvents: state.sharedEvents.filter(isShared),
    calendarPreferences: { ...state.calendarPreferences },
    favoriteActivities: [...state.favoriteActivities],
    aliasWords: state.aliasWords && [...state.aliasWords],
    personalNuances: { ...state.personalNuances },
    moods: { ...state.moods },
    togetherSince: state.togetherSince,
  };
}

/** The pair's state with it. Of what both have, each person's own questionnaire, mood and birthday hold. */
export function withMadeAlone(state: SharedState, slot: Person, made: MadeAlone): SharedState {
  const moved = made.slot !== slot;
  const person = (who: Person): Person => (moved ? otherPerson(who) : who);
  const owned = <Entry extends { owner?: Person }>(entry: Entry): Entry =>
    entry.owner ? { ...entry, owner: person(entry.owner) } : entry;

  const events = made.sharedEvents.map((event): SharedEvent => {
    const { id, profileKey } = event;
    const key = profileKey && (renamed(profileKey, moved) as SharedEvent['profileKey']);
    return { ...owned(event), id: renamed(id, moved), ...(key && { profileKey: key }) };
  });
  const ownBirthday = `birthday:${slot}`;
  const brought = events.filter(
    ({ profileKey }) =>
      !profileKey ||
      profileKey === ownBirthday ||
      !state.sharedEvents.some((event) => event.profileKey === profileKey),
  );
  const replacesBirthday = brought.some(({ profileKey }) => profileKey === ownBirthday);
  const standing = state.sharedEvents.filter(
    ({ profileKey }) => !(replacesBirthday && profileKey === ownBirthday),
  );
  const ids = new Set(brought.map(({ id }) => id));
  const reminders = Object.entries(made.calendarPreferences[made.slot])
    .map(([id, reminder]) => [renamed(id, moved), reminder] as const)
    .filter(([id]) => ids.has(id));

  const favourites = new Map(
    [...state.favoriteActivities, ...made.favoriteActivities].map((item) => [
      `${item.kind}:${item.id}`,
      item,
    ]),
  );
  const favoriteActivities = [...favourites.values()];
  const aliasWords = [...new Set([...(state.aliasWords ?? []), ...(made.aliasWords ?? [])])];
  const nuances = made.personalNuances[made.slot];
  const mood = made.moods[made.slot];
  return {
    ...state,
    notes: together(state.notes, made.notes.map(owned)),
    wishes: together(
      state.wishes,
      made.wishes.map((wish) => ({
        ...owned(wish),
        id: renamed(wish.id, moved),
        ...(wish.author && { author: person(wish.author) }),
      })),
    ),
    wishCategories: {
      ...state.wishCategories,
      [slot]: distinctCategories([...state.wishCategories[slot], ...made.wishCategories[made.slot]]),
    },
    wishBoard: [
      ...state.wishBoard,
      ...made.wishBoard
        .map((item) => ({ ...item, wishId: renamed(item.wishId, moved) }))
        .filter(({ wishId }) => !state.wishBoard.some((item) => item.wishId === wishId)),
    ],
    memories: together(
      state.memories,
      // The message that a photo was sent with stays behind.
      made.memories.map(({ sourceMessageId: _, ...memory }) => owned(memory)),
    ),
    savedMoments: together(
      state.savedMoments,
      made.savedMoments.map((moment) => {
        const answers = Object.entries(moment.answers).map(([who, answer]) => [
          person(who as Person),
          answer,
        ]);
        const { kind, id } = moment.source;
        const source = kind === 'wish' ? { ...moment.source, id: renamed(id, moved) } : moment.source;
        return {
          ...moment,
          id: source === moment.source ? moment.id : savedMomentId(source),
          source,
          owner: person(moment.owner),
          answers: Object.fromEntries(answers),
        };
      }),
    ),
    sharedEvents: together(standing, brought, 'last'),
    calendarPreferences: {
      ...state.calendarPreferences,
      [slot]: { ...state.calendarPreferences[slot], ...Object.fromEntries(reminders) },
    },
    favoriteActivities,
    savedDates: favoriteActivities.filter(({ kind }) => kind === 'date').map(({ id }) => id),
    ...(aliasWords.length > 0 && { aliasWords: aliasWords.slice(0, MOST_TOGETHER) }),
    personalNuances: nuances ? { ...state.personalNuances, [slot]: nuances } : state.personalNuances,
    moods: mood ? { ...state.moods, [slot]: mood } : state.moods,
    togetherSince: state.togetherSince || made.togetherSince,
  };
}

/** Each record once: a pair that they come back to may have it from the last time. */
function together<Entry extends { id: string; createdAt?: number }>(
  there: Entry[],
  brought: Entry[],
  place: 'by age' | 'last' = 'by age',
): Entry[] {
  const known = new Set(there.map(({ id }) => id));
  const fresh = brought.filter(({ id }) => !known.has(id));
  if (fresh.length === 0) return there;
  const all = [...there, ...fresh];
  return place === 'last' ? all : all.sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0));
}
