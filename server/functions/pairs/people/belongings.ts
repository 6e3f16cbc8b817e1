import type { Person } from '@/domain/base/common';
import { sameContent } from '@/domain/base/sameContent';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import type { DateSurprise } from '@/domain/records/dates';
import type { CustomGame } from '@/domain/records/games';
import type { Memory, SavedMoment } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { distinctCategories } from '@/domain/space/wishes';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { datesIn, favoriteKey } from '@/store/favourites';
import { isPrivateList, type PrivateList } from '@/store/privateEntries';
import {
  arrivingEvent,
  arrivingMoment,
  eventGoes,
  type Field,
  type Move,
  memoryGoes,
  momentGoes,
  newer,
  ofEach,
  type Rule,
  records,
} from './belongingRules';

/**
 * Whose is what a pair has? This table says it for each field of the state, and a new field doesn't compile before it
 * stands here. `stays` means that it is between the two, such as what they have said. A rule says what of the field
 * goes along with somebody to another pair.
 *
 * A list with private entries never just stays: these go along with their owner from every pair.
 *
 * The rules are used in this order. A field that refers to the records of another, such as `wishBoard` to `wishes`,
 * stands below it and learns their new ids from `ids`.
 */
const fields = {
  // The two people, and the version of their state
  schemaVersion: 'stays',
  hydrated: 'stays',
  formerNames: 'stays',
  // What somebody has told in «Мои тонкости» while they had a partner was for that one to read.
  personalNuances: ofEach((there, brought) =>
    brought.toPartner ? there : newer('updatedAt')(there, brought),
  ),

  // The dialogue
  messages: 'stays',
  chatRead: 'stays',
  recentReactionEmojis: 'stays',
  dismissedSuggestions: 'stays',
  streaks: 'stays',

  // Moods
  moods: ofEach(newer('at')),
  mood: 'stays',
  moodDay: 'stays',
  moodRotation: 'stays',
  moodProposals: 'stays',
  moodFeedback: 'stays',

  // Notes, wishes and moments
  notes: records<Note>('notes'),
  wishes: records<Wish>('wishes'),
  wishCategories: ofEach((there = [], brought) =>
    brought.length === 0 ? there : distinctCategories([...there, ...brought]),
  ),
  wishBoard: {
    move(left, there, { ids }) {
      const wishes = ids.get('wishes');
      const come = left.flatMap((item) => {
        const wishId = wishes?.get(item.wishId);
        return wishId ? { ...item, wishId } : [];
      });
      if (come.length === 0) return [left, there];
      return [left.filter(({ wishId }) => !wishes?.has(wishId)), [...there, ...come]];
    },
  },
  wishBoardView: 'stays',
  memories: records<Memory>('memories', {
    goes: memoryGoes,
    // The message with the photo stays in the old pair.
    arriving: ({ sourceMessageId: _, ...memory }) => memory,
  }),
  savedMoments: records<SavedMoment>('savedMoments', { goes: momentGoes, arriving: arrivingMoment }),
  // Notes the messages whose photos have gone along. The messages stay, and would otherwise make new moments of them.
  momentExclusions: {
    move(left, there, { ids, left: { memories } }) {
      const gone = ids.get('memories');
      const sent = memories.flatMap(({ id, sourceMessageId }) =>
        sourceMessageId && gone?.has(id) ? `message:${sourceMessageId}` : [],
      );
      return sent.length > 0 ? [[...new Set([...left, ...sent])], there] : [left, there];
    },
  },

  // The calendar
  sharedEvents: records<SharedEvent>('sharedEvents', {
    goes: eventGoes,
    arriving: arrivingEvent,
    place: 'first',
  }),
  // The date of the anniversary.
  togetherSince: {
    move: (left, there, { ids, left: { sharedEvents } }) => {
      const anniversary = sharedEvents.find(({ profileKey }) => profileKey === 'anniversary');
      return ids.get('sharedEvents')?.has(anniversary?.id ?? '') ? ['', left] : [left, there];
    },
  },
  calendarPreferences: {
    isPersonal: true,
    move(left, there, { from, to, ids }) {
      const [stays, comes] = ofEvents(left[from], ids, (id) => id);
      if (!comes) return [left, there];
      return [
        { ...left, [from]: stays },
        { ...there, [to]: { ...there[to], ...comes } },
      ];
    },
  },
  calendarRemindersEnabled: ofEach((_, brought) => brought, { isPersonal: true }),
  calendarNotices: {
    isPersonal: true,
    move(left, there, { from, to, ids }) {
      const [stays, comes] = ofEvents(left, ids, (key) => key.replace(`${from}:`, ''), `${to}:`);
      return comes ? [stays, { ...there, ...comes }] : [left, there];
    },
  },
  calendarStartedAt: 'stays',

  // Activities
  scenarioSessions: 'stays',
  dailyTasks: 'stays',
  dateSessions: 'stays',
  // A secret date that was planned while its author was alone is for whoever comes, also if somebody was invited to it
  // who has gone.
  dateSurprises: records<DateSurprise>('dateSurprises', {
    goes({ createdBy, withdrawn, toPartner, materialId }, { from, hasMinor }) {
      const material = catalogueMaterial(materialId ?? '');
      const isAllowed = !hasMinor || !material || !materialAdult(material);
      return isAllowed && createdBy === from && !withdrawn && !toPartner;
    },
    arriving: ({ notifiedAt: _, ...surprise }) => surprise,
    place: 'first',
  }),
  favoriteActivities: {
    move(left, there, { from, to, isOfTwo }) {
      const other = otherPerson(from);
      const goes = left.filter(({ by }) => by !== other);
      if (goes.length === 0) return [left, there];
      // Without `by`, both have marked it. So it goes along with the one, and stays with the other.
      const stays = left.flatMap((item) => {
        if (item.by) return item.by === other ? item : [];
        return isOfTwo ? { ...item, by: other } : [];
      });
      const all = new Map(there.map((item) => [favoriteKey(item), item]));
      for (const { kind, id } of goes) {
        const known = all.get(favoriteKey({ kind, id }));
        all.set(favoriteKey({ kind, id }), { kind, id, ...(!(known && known.by !== to) && { by: to }) });
      }
      return [stays, [...all.values()]];
    },
  },
  savedDates: 'stays',
  // Whether somebody wants activities for adults holds in the next pair as well.
  activitySpark: {
    isPersonal: true,
    move: (left, there, { from, to }) => [
      { ...left, adult: { ...left.adult, [from]: 'ask' } },
      { ...there, adult: { ...there.adult, [to]: left.adult[from] } },
    ],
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
  customGames: records<CustomGame>('customGames'),
  // They don't say whose they are.
  aliasWords: 'stays',

  // Rewards
  activityPoints: 'stays',
  heart: 'stays',
  pointHistory: 'stays',
  rewardCounts: 'stays',

  // Somebody's consent to the use of AI (`aiPreferences`), and whether they want notifications and reminders
  // (`switches`), hold in the next pair as well.
  aiPreferences: ofEach((_, brought) => brought, { isPersonal: true }),
  aiCards: 'stays',
  switches: ofEach((_, brought) => brought, { isPersonal: true }),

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
} satisfies {
  [Field in keyof SharedState]-?:
    | (Field extends PrivateList ? never : 'stays')
    | Rule<NonNullable<SharedState[Field]>>;
};

/** Of the reminders in `values`, those for entries that stay, and those for entries that have gone along, if any. */
function ofEvents<Value>(
  values: Record<string, Value>,
  ids: Move['ids'],
  idIn: (key: string) => string,
  mark = '',
): [stays: Record<string, Value>, comes?: Record<string, Value>] {
  const newId = (key: string) => ids.get('sharedEvents')?.get(idIn(key));
  const [stays, comes] = [false, true].map((isComing) =>
    Object.entries(values).filter(([key]) => (newId(key) !== undefined) === isComing),
  ) as [[string, Value][], [string, Value][]];
  if (comes.length === 0) return [values];
  return [
    Object.fromEntries(stays),
    Object.fromEntries(comes.map(([key, value]) => [mark + newId(key), value])),
  ];
}

/**
 * Moves what belongs to somebody from the pair that they leave to the one to which they come. Answers what both pairs
 * have then. Each thing is in one of them, and never in both.
 */
export function moved(
  left: SharedState,
  there: SharedState,
  who: Pick<Move, 'from' | 'to' | 'onlyPrivate' | 'isOfTwo' | 'hasMinor'>,
): [left: SharedState, there: SharedState] {
  let moments: Map<string, SavedMoment> | undefined;
  const momentWith = (memoryId: string) => {
    moments ??= new Map(
      left.savedMoments.flatMap((moment) => moment.mediaIds.map((id) => [id, moment] as const)),
    );
    return moments.get(memoryId);
  };
  const move: Move = { ...who, left, ids: new Map(), momentWith };
  const [stays, comes]: [Record<string, unknown>, Record<string, unknown>] = [{}, {}];
  for (const [name, rule] of Object.entries(fields) as [Field, 'stays' | Rule<unknown>][]) {
    if (rule === 'stays') continue;
    if (who.onlyPrivate && !rule.isPersonal && !isPrivateList(name)) continue;
    [stays[name], comes[name]] = rule.move(left[name], there[name], move, fresh[name]);
  }
  return [withDates({ ...left, ...stays }), withDates({ ...there, ...comes })];
}

/** Saved dates are kept twice: `savedDates` has the ids of those that are among the favourites. */
function withDates(state: SharedState): SharedState {
  const savedDates = datesIn(state.favoriteActivities);
  return sameContent(savedDates, state.savedDates) ? state : { ...state, savedDates };
}

const fresh = newSharedState(0);

/**
 * Notes on everything in an open dialogue whose it is, before its owner meets somebody. Older records don't say that, and
 * would go along with whoever leaves first. Photos were sent to nobody there, so they count as taken for the moments.
 */
export function signed(state: SharedState, owner: Person): SharedState {
  const sign = <Each extends { owner?: Person }>(records: Each[]) =>
    records.every((each) => each.owner) ? records : records.map((each) => ({ owner, ...each }));
  const { notes, sharedEvents, customGames, memories } = state;
  return {
    ...state,
    notes: sign(notes),
    sharedEvents: sign(sharedEvents),
    customGames: sign(customGames),
    memories: memories.every(({ captured }) => captured)
      ? memories
      : memories.map((memory) => ({ owner, ...memory, captured: true })),
  };
}
