import type { Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';
import type { DateSurprise } from '@/domain/records/dates';
import type { CustomGame } from '@/domain/records/games';
import type { Memory, SavedMoment } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { withOccasion } from '@/domain/space/readableMoments';
import { distinctCategories } from '@/domain/space/wishes';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { favoriteKey } from '@/store/favourites';
import { MOST_TOGETHER, normalizeAliasWords } from '@/store/games/ownAliasWords';
import { idInOtherSlots, inOtherSlots } from '@/store/otherSlots';
import {
  arrivingMoment,
  type Coming,
  divided,
  type Field,
  type Going,
  isTheirEvent,
  newer,
  ofEach,
  type Rule,
  records,
  whole,
} from './belongingRules';

/**
 * Whose is what a pair has? Whoever comes or goes asks this one table, and a new field of the state has to have its place here.
 *
 * - What `stays` is between the two, such as what they have said. When they part, it waits for them.
 * - What is `earned` stays as well, and two who meet begin anew.
 * - A rule tells what goes along with somebody: always what is theirs alone, and from where nobody else has been also what
 *   they have made for two. It is moved and not copied, or it would come a second time and cover what has become of it.
 *
 * What refers to another record stands below it.
 */
const fields = {
  // The pair
  schemaVersion: 'stays',
  hydrated: 'stays',
  formerNames: 'stays',
  togetherSince: whole((there, brought) => there || brought),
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

  // The shared space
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
    // What was sent to somebody, or to oneself, stays with its message.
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
    goes: isTheirEvent,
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
  /** While somebody is alone, a secret date is for whoever will come. */
  dateSurprises: records<DateSurprise>({
    goes: ({ createdBy, notifiedAt }, { slot }) => createdBy === slot && notifiedAt === undefined,
    place: 'last',
  }),
  favoriteActivities: whole((there, brought, { inSlots }) => [
    ...new Map([...there, ...brought.map(inSlots)].map((item) => [favoriteKey(item), item])).values(),
  ]),
  savedDates: whole((there, brought) => [...new Set([...there, ...brought])]),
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

  // What somebody has refused or allowed holds in the next pair, too.
  aiPreferences: ofEach((there, brought) => brought ?? there, true),
  aiCards: 'stays',
  switches: ofEach((_, brought) => brought, true),

  // Of features that are gone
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

// --- Going and coming

type Travelling = {
  [Name in keyof typeof fields]: (typeof fields)[Name] extends string ? never : Name;
}[keyof typeof fields];

/**
 * What somebody takes along, as it was in the slot that they have left. From where others have been that is only what is
 * theirs alone.
 */
export type Belongings = { slot: Person; isAlone: boolean } & Partial<Pick<SharedState, Travelling>>;

/** Works out something for each field that changes when somebody comes or goes. */
const ofFields = (isAlone: boolean, make: (name: Travelling, rule: Rule<unknown>) => unknown) =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([name, rule]) => {
      if (typeof rule === 'string' || !(isAlone || rule.own)) return [];
      return [[name, make(name as Travelling, rule as unknown as Rule<unknown>)]];
    }),
  );

function goingFrom(state: SharedState, slot: Person, isAlone: boolean): Going {
  const going = { slot, isAlone, state };
  return {
    ...going,
    eventIds: once(() => state.sharedEvents.flatMap((event) => (isTheirEvent(event, going) ? event.id : []))),
    mediaIds: once(() => state.savedMoments.flatMap(({ mediaIds }) => mediaIds)),
  };
}

function once(list: () => string[]): () => Set<string> {
  let known: Set<string> | undefined;
  return () => {
    known ??= new Set(list());
    return known;
  };
}

function partOf(state: SharedState, slot: Person, isAlone: boolean, part: 0 | 1) {
  const going = goingFrom(state, slot, isAlone);
  const fresh = newSharedState(0);
  return ofFields(isAlone, (name, rule) => rule.divide(state[name], going, fresh[name])[part]);
}

/** @param isAlone nobody else has ever been there */
export const packBelongings = (state: SharedState, slot: Person, isAlone: boolean): Belongings => ({
  ...{ slot, isAlone },
  ...partOf(state, slot, isAlone, 0),
});

/** What stays when that is packed. */
export const withoutBelongings = (state: SharedState, slot: Person, isAlone: boolean): SharedState => ({
  ...state,
  ...partOf(state, slot, isAlone, 1),
});

/** Puts them into the slot that their owner has now, in place of the copies that have stayed there. */
export function unpackBelongings(target: SharedState, to: Person, belongings: Belongings): SharedState {
  const there = withoutBelongings(target, to, false);
  const { slot: from, isAlone } = belongings;
  const names: Coming['names'] = new Map();
  const renamed = (id: string) => (from === to ? id : idInOtherSlots(id));
  const coming: Coming = {
    ...{ from, to, names },
    inSlots: (record) => (from === to ? record : inOtherSlots(record)),
    idOf: (list, id) => names.get(list)?.get(renamed(id)) ?? renamed(id),
  };
  const join = (name: Travelling, rule: Rule<unknown>) =>
    rule.joins(there[name], belongings[name], coming, name);
  return { ...there, ...ofFields(isAlone, join) };
}

/** The rewards of a state. */
export const earnedIn = (state: SharedState): Partial<SharedState> =>
  divided(state, (name) => fields[name as Field] === 'earned')[0];
