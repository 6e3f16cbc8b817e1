import type { Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';
import type { DateSurprise } from '@/domain/records/dates';
import type { CustomGame } from '@/domain/records/games';
import type { Memory, SavedMoment } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { withOccasion } from '@/domain/space/readableMoments';
import { distinctCategories } from '@/domain/space/wishes';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { reading, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database } from '@/server/functions/services';
import { favoriteKey } from '@/store/favourites';
import { MOST_TOGETHER, normalizeAliasWords } from '@/store/games/ownAliasWords';
import { idInOtherSlots, inOtherSlots } from '@/store/otherSlots';
import {
  arrivingMoment,
  type Coming,
  divided,
  type Extent,
  eventGoesAlong,
  type Field,
  type Going,
  newer,
  ofEach,
  type Rule,
  records,
  whole,
} from './belongingRules';

/**
 * Whose is what a pair has? This table says it for each field of the state, and a new field doesn't compile before it
 * stands here.
 *
 * - `stays`: it is between the two, such as what they have said, and stays in their pair.
 * - `earned`: it stays as well, and two who have just met begin with none.
 * - A rule says what of the field goes along with somebody to another pair. This is moved and not copied: otherwise it
 *   could come along a second time, and replace what has become of it since. Only somebody who has just met their
 *   partner leaves a copy behind: see `holdsCopies` in `pasts.ts`.
 *
 * The fields are joined in this order. One that refers to the records of another, such as `wishBoard` to `wishes`,
 * stands below it and learns their new ids from `idOf`.
 */
const fields = {
  // The two people, and the version of their state
  schemaVersion: 'stays',
  hydrated: 'stays',
  formerNames: 'stays',
  togetherSince: whole((there, brought) => there || brought),
  // What one has told in «Мои тонкости» is for the partner to read, and stays in their pair. It only goes along from a
  // dialogue in which somebody was alone.
  personalNuances: ofEach(newer('updatedAt')),

  // The dialogue
  messages: 'stays',
  chatRead: 'stays',
  recentReactionEmojis: 'stays',
  dismissedSuggestions: 'stays',
  streaks: 'earned',

  // Moods
  moods: ofEach(newer('at')),
  mood: 'stays',
  moodDay: 'stays',
  moodRotation: 'stays',
  moodProposals: 'stays',
  moodFeedback: 'stays',

  // Notes, wishes and moments
  notes: records<Note>({ own: true }),
  wishes: records<Wish>(),
  wishCategories: ofEach((there, brought) => distinctCategories([...there, ...brought])),
  wishBoard: whole((there, brought, { idOf }) => {
    const pinned = new Set(there.map(({ wishId }) => wishId));
    const items = brought.map((item) => ({ ...item, wishId: idOf('wishes', item.wishId) }));
    return [...there, ...items.filter(({ wishId }) => !pinned.has(wishId))];
  }),
  wishBoardView: 'stays',
  memories: records<Memory>({
    // A photo from the dialogue stays in the old pair with its message, unless it was taken for the moments or belongs
    // to a saved moment.
    goes: ({ id, sourceMessageId, captured }, { mediaIds }) =>
      !sourceMessageId || captured === true || mediaIds().has(id),
    arriving: ({ sourceMessageId: _, ...memory }) => memory,
  }),
  savedMoments: records<SavedMoment>({
    leaving: (moment, { state }) => withOccasion(state, moment),
    arriving: arrivingMoment,
  }),
  momentExclusions: 'stays',

  // The calendar
  sharedEvents: records<SharedEvent>({
    own: true,
    goes: eventGoesAlong,
    // A pair has one entry for each birthday and for the anniversary.
    arriving: (event, standing) => {
      const isNoted = ({ profileKey }: SharedEvent) => profileKey === event.profileKey;
      return event.profileKey && [...standing.values()].some(isNoted) ? undefined : event;
    },
    place: 'last',
  }),
  calendarPreferences: {
    own: true,
    divide: (preferences, { slot, eventIds }) => {
      const [goes, stays] = divided(preferences[slot], (id) => eventIds().has(id));
      return [
        { ...preferences, [slot]: goes },
        { ...preferences, [slot]: stays },
      ];
    },
    joins: (there, brought, { from, to, idOf }) => {
      const own = Object.entries(brought[from]).map(([id, reminder]) => [idOf('sharedEvents', id), reminder]);
      return { ...there, [to]: { ...there[to], ...Object.fromEntries(own) } };
    },
  },
  calendarRemindersEnabled: 'stays',
  calendarNotices: {
    own: true,
    divide: (notices, { slot, eventIds }) =>
      divided(notices, (key) => eventIds().has(key.replace(`${slot}:`, ''))),
    joins: (there, brought, { from, to, idOf }) => {
      const own = Object.entries(brought).map(([key, due]) => {
        return [`${to}:${idOf('sharedEvents', key.replace(`${from}:`, ''))}`, due];
      });
      return { ...there, ...Object.fromEntries(own) };
    },
  },
  calendarStartedAt: 'stays',

  // Activities
  scenarioSessions: 'stays',
  dailyTasks: 'stays',
  dateSessions: 'stays',
  // A secret date that somebody has planned in a dialogue of their own is for their next partner, so it goes along.
  dateSurprises: records<DateSurprise>({
    goes: ({ createdBy, notifiedAt }, { slot }) => createdBy === slot && notifiedAt === undefined,
    place: 'last',
  }),
  favoriteActivities: whole((there, brought, { inSlots }) => [
    ...new Map([...there, ...brought.map(inSlots)].map((item) => [favoriteKey(item), item])).values(),
  ]),
  savedDates: whole((there, brought) => [...new Set([...there, ...brought])]),
  // Whether somebody wants activities for adults holds in the next pair as well.
  activitySpark: {
    own: true,
    divide: (spark, { slot }) => [spark, { ...spark, adult: { ...spark.adult, [slot]: 'ask' } }],
    joins: (there, { adult }, { from, to }) => ({ ...there, adult: { ...there.adult, [to]: adult[from] } }),
  },
  questionDrafts: 'stays',
  browseHints: 'stays',
  activityStarts: 'stays',
  completedBy: 'stays',
  completedGames: 'stays',
  dailyDone: 'stays',
  activityTier: 'stays',

  // Games
  tableGames: 'stays',
  guessGames: 'stays',
  customGames: records<CustomGame>(),
  aliasWords: whole((there = [], brought = []) => normalizeAliasWords([...there, ...brought], MOST_TOGETHER)),

  // Rewards
  activityPoints: 'earned',
  heart: 'earned',
  pointHistory: 'earned',
  rewardCounts: 'earned',

  // Somebody's consent to the use of AI (`aiPreferences`), and whether they want notifications and reminders
  // (`switches`), hold in the next pair as well.
  aiPreferences: ofEach((there, brought) => brought ?? there, { own: true }),
  aiCards: 'stays',
  switches: ofEach((_, brought) => brought, { own: true }),

  // Fields of features that the application doesn't have any more
  checkinFrequency: 'stays',
  checkinSchedule: 'stays',
  checkinReminderAt: 'stays',
  pairCheckins: 'stays',
  checkins: 'stays',
  moodPrompts: 'stays',
  userPosts: 'stays',
  likedStories: 'stays',
  savedStories: 'stays',
} satisfies { [Field in keyof SharedState]-?: 'stays' | 'earned' | Rule<NonNullable<SharedState[Field]>> };

// --- Moving belongings from the state of one pair to that of another

type Travelling = {
  [Name in keyof typeof fields]: (typeof fields)[Name] extends string ? never : Name;
}[keyof typeof fields];

/** What somebody takes along, as it was in the slot that they have left. */
export type Belongings = { slot: Person; extent: Extent } & Partial<Pick<SharedState, Travelling>>;

/** Reads from the state of a pair what goes along with the person in this slot. It doesn't take it out. */
export const readBelongings = (
  database: Database,
  stored: StoredState,
  slot: Person,
  extent: Extent,
): Promise<Belongings> =>
  reading(database, stored, () => orDamaged(() => belongingsIn(stored.state, slot, extent)));

export const belongingsIn = (state: SharedState, slot: Person, extent: Extent): Belongings => ({
  ...{ slot, extent },
  ...partOf(state, slot, extent, 'goes'),
});

export const withoutBelongings = (state: SharedState, slot: Person, extent: Extent): SharedState => ({
  ...state,
  ...partOf(state, slot, extent, 'stays'),
});

/**
 * Puts what somebody brings along into the state of a pair, where they are "me" or "partner" (`to`). If they were there
 * before, the private notes and the like that they had left are removed: `belongings` has the current ones.
 */
export function withBelongings(target: SharedState, to: Person, belongings: Belongings): SharedState {
  const there = withoutBelongings(target, to, 'own');
  const { slot: from, extent } = belongings;
  const names: Coming['names'] = new Map();
  const renamed = (id: string) => (from === to ? id : idInOtherSlots(id));
  const coming: Coming = {
    ...{ from, to, names },
    inSlots: (value) => (from === to ? value : inOtherSlots(value)),
    idOf: (list, id) => names.get(list)?.get(renamed(id)) ?? renamed(id),
  };
  const join = (name: Travelling, rule: Rule<unknown>) =>
    rule.joins(there[name], belongings[name], coming, name);
  return { ...there, ...ofFields(extent, join) };
}

export const earnedIn = (state: SharedState): Partial<SharedState> =>
  divided(state, (name) => fields[name as Field] === 'earned')[0];

function partOf(state: SharedState, slot: Person, extent: Extent, part: 'goes' | 'stays') {
  const going = goingFrom(state, slot, extent);
  const fresh = newSharedState(0);
  return ofFields(extent, (name, rule) => {
    const [goes, stays] = rule.divide(state[name], going, fresh[name]);
    return part === 'goes' ? goes : stays;
  });
}

/**
 * Calls `make` for each field of the state from which somebody takes something to another pair. Returns the results.
 */
const ofFields = (extent: Extent, make: (name: Travelling, rule: Rule<unknown>) => unknown) =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([name, rule]) => {
      if (typeof rule === 'string' || !(extent === 'all' || rule.own)) return [];
      return [[name, make(name as Travelling, rule as unknown as Rule<unknown>)]];
    }),
  );

function goingFrom(state: SharedState, slot: Person, extent: Extent): Going {
  const going = { slot, extent, state };
  const events = () => state.sharedEvents.filter((event) => eventGoesAlong(event, going));
  return {
    ...going,
    eventIds: once(() => events().map(({ id }) => id)),
    mediaIds: once(() => state.savedMoments.flatMap(({ mediaIds }) => mediaIds)),
  };
}

/** Works out the set when it is first asked for, since few fields need it. */
function once(list: () => string[]): () => Set<string> {
  let known: Set<string> | undefined;
  return () => {
    known ??= new Set(list());
    return known;
  };
}
