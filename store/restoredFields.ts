/*
 * Turns a stored state of unknown shape into the fields of a `PairState` that can be read from it.
 * Small helpers at the top build a reading function out of a check or a list function, and the
 * table `restorers` names one such function for each field. `restoredFields` runs the whole table
 * over the stored state and leaves out a field whose function gives undefined, so that the caller
 * can keep what it has. A function that gives a default instead overrides the current value. The
 * fields in `MadeTogether` and `Sent` are not part of the result.
 */
import { validAiPreferences } from '@/domain/ai/aiConsent';
import {
  fields,
  fieldsOf,
  isFiniteNumber,
  isFlag,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  whole,
} from '@/domain/base/shapes';
import { normalizeDismissedSuggestions } from '@/domain/dialogue/dialogueEvents';
import { isRecommendationTag } from '@/domain/moods/moodVocabulary';
import { restoreMyNuances } from '@/domain/questionnaire/questionnaire';
import type { AiCard, AiPreferences } from '@/domain/records/ai';
import type { PairState, Person } from '@/domain/records/pairState';
import type { MessageStreak } from '@/domain/records/preferences';
import type { PointHistoryEntry } from '@/domain/records/rewards';
import { POINT_HISTORY_LENGTH } from '@/domain/rewards/points';
import { restoreMomentExclusions } from '@/domain/space/memories';
import { restoreEvents } from './calendar/restoreCalendar';
import { restoreDateSessions } from './dates/dateSessions';
import { restoreDateSurprises } from './dates/dateSurprises';
import { RECENT_REACTIONS, reactionEmojis } from './dialogue/reactions';
import { restoreMessages } from './dialogue/storedMessages';
import { restoreActivitySpark } from './favourites';
import { restoreCustomGames } from './games/customGames';
import { restoreGuessGames } from './games/restoreGuessGames';
import { restoreTableGames } from './games/restoreTableGames';
import { initialState } from './initialState';
import { restoreMemories, restoreSavedMoments } from './moments/restoreMoments';
import {
  restoreMood,
  restoreMoodFeedback,
  restoreMoodProposals,
  restoreMoodRotation,
} from './moods/restoreMoods';
import { restoreNotes } from './notes/restoreNotes';
import { soundFields, soundRecords } from './restoreRecords';
import { restoreSessions } from './sessions/restoreSessions';
import { restoreDailyTasks } from './tasks/restoreTasks';
import { restoreBoardView } from './wishes/boardGeometry';
import { restoreWishes } from './wishes/restoreWishes';

/** Reads the fields of a state that an older version has stored. Not in use so far: see `store/hydrate.ts`. */

/** Reads one field. Undefined if the field is missing or has a value of the wrong type. */
type Restore<Value> = (stored: unknown) => Value | undefined;

// --- Restoring simple values, lists and maps

const oneThat =
  <Value>(check: (value: unknown) => value is Value): Restore<Value> =>
  (stored) =>
    check(stored) ? stored : undefined;

/**
 * Passes on arrays only, so anything else leaves the field out. An empty array is still a value
 * and goes to `restore`, which means a list that was stored empty is not mistaken for a missing
 * one.
 */
const list =
  <Value>(restore: (stored: unknown[]) => Value): Restore<Value> =>
  (stored) =>
    Array.isArray(stored) ? restore(stored) : undefined;

/**
 * Gives both partners a value even if the whole field is missing, so `restore` has to cope with
 * undefined. The field is therefore never left out: without stored `wishCategories` the result is
 * `{ me: [], partner: [] }`.
 */
const forBoth =
  <Value>(restore: (stored: unknown) => Value) =>
  (stored: unknown): Record<Person, Value> => {
    const { me, partner } = fieldsOf(stored);
    return { me: restore(me), partner: restore(partner) };
  };

/**
 * Drops single entries with a wrong value and keeps the others: checked for finite numbers, `{ a:
 * 1, b: 'x' }` becomes `{ a: 1 }`. A missing field gives an empty map, not undefined.
 */
const mapOf =
  <Value>(check: (value: unknown) => value is Value) =>
  (stored: unknown): Record<string, Value> =>
    Object.fromEntries(
      Object.entries(fieldsOf(stored)).filter((entry): entry is [string, Value] => check(entry[1])),
    );

/**
 * Put around a function that would make an empty map out of nothing. With it a missing field stays
 * undefined, and the current value is kept.
 */
const whenStored =
  <Value>(restore: (stored: unknown) => Value): Restore<Value> =>
  (stored) =>
    isRecord(stored) ? restore(stored) : undefined;

/**
 * Keeps texts in their stored order, each once: `['a', 5, 'b', 'a']` becomes `['a', 'b']`. Without
 * an array it gives an empty list, which is why fields that should be left out in that case use
 * `list(texts)`.
 */
export const texts = (stored: unknown): string[] =>
  Array.isArray(stored) ? [...new Set(stored.filter(isText))] : [];

const text = oneThat(isText);
const flag = oneThat(isFlag);
/**
 * Checks that there is an array and nothing more. The elements come through unread.
 */
const anything = list((stored) => stored);

// --- Restoring streaks, drafts, payments and AI cards

const restoreStreak = (stored: unknown): MessageStreak => ({
  day: '',
  count: 0,
  ...soundFields<MessageStreak>(stored, { day: isText, count: whole(0) }),
});

/**
 * A draft that is not a record is dropped with its key. Within a draft only the wrong text goes:
 * `{ me: 'a', partner: 5 }` becomes `{ me: 'a' }`.
 */
function restoreDrafts(stored: unknown): PairState['questionDrafts'] {
  const drafts = Object.entries(fieldsOf(stored)).filter(([, draft]) => isRecord(draft));
  return Object.fromEntries(
    drafts.map(([key, draft]) => [
      key,
      soundFields<Partial<Record<Person, string>>>(draft, { me: isText, partner: isText }),
    ]),
  );
}

/**
 * Used with `soundRecords`, so one wrong field costs the whole entry. A source outside these
 * three, such as 'care', is enough for that.
 */
const isPayment = fields<PointHistoryEntry>({
  id: isText,
  person: isPerson,
  amount: isFiniteNumber,
  label: isText,
  source: oneOf('shared', 'game', 'message'),
  createdAt: isFiniteNumber,
});

const isAiCard = fields<AiCard>({
  id: isText,
  title: isText,
  prompt: isText,
  kind: oneOf('question', 'activity'),
  direction: isRecommendationTag,
  effort: isFiniteNumber,
  adult: isFlag,
  generic: isFlag,
  createdAt: isFiniteNumber,
  retired: isFlag,
  sources: listOf(fields({ id: isText, kind: isText, token: isText })),
});

// --- How each field is restored

/** `hydrate` makes these itself: most depend on another field or on the stored version. */
type MadeTogether =
  | 'schemaVersion'
  | 'hydrated'
  | 'mood'
  | 'chatRead'
  | 'wishBoard'
  | 'calendarPreferences'
  | 'calendarRemindersEnabled'
  | 'favoriteActivities'
  | 'completedBy'
  | 'activityPoints'
  | 'heart'
  | 'aliasWords'
  | 'checkinSchedule'
  | 'checkinReminderAt';
/** Not restored, since the server sends these with every state. */
type Sent = 'profileAges' | 'chatPage';

/** A field that is missing keeps what the current state has, unless its function says otherwise. */
const restorers: { [Name in Exclude<keyof PairState, MadeTogether | Sent>]: Restore<PairState[Name]> } = {
  // Anything but a person, a missing field included, becomes 'me', so the current value is never
  // kept here.
  activePerson: (stored) => (isPerson(stored) ? stored : 'me'),
  selfName: text,
  partnerName: text,
  // `mapOf` alone would turn a missing field into an empty map and so wipe the current names.
  formerNames: (stored) => (stored === undefined ? undefined : mapOf(isText)(stored)),
  togetherSince: text,
  personalNuances: restoreMyNuances,

  messages: list(restoreMessages),
  recentReactionEmojis: forBoth((stored) => reactionEmojis(stored).slice(0, RECENT_REACTIONS)),
  dismissedSuggestions: normalizeDismissedSuggestions,
  streaks: forBoth(restoreStreak),

  moods: forBoth(restoreMood),
  moodDay: text,
  moodRotation: restoreMoodRotation,
  moodProposals: list(restoreMoodProposals),
  moodFeedback: list(restoreMoodFeedback),

  notes: list(restoreNotes),
  wishes: list(restoreWishes),
  wishCategories: forBoth(texts),
  wishBoardView: restoreBoardView,
  memories: list(restoreMemories),
  savedMoments: list(restoreSavedMoments),
  momentExclusions: restoreMomentExclusions,

  sharedEvents: list(restoreEvents),
  calendarNotices: mapOf(isFiniteNumber),
  calendarStartedAt: oneThat(isFiniteNumber),

  scenarioSessions: restoreSessions,
  dailyTasks: restoreDailyTasks,
  dateSessions: restoreDateSessions,
  dateSurprises: restoreDateSurprises,
  savedDates: list(texts),
  activitySpark: restoreActivitySpark,
  questionDrafts: restoreDrafts,
  // Stored flags come last and win over the two defaults. A hint that is missing or not a flag
  // falls back to false.
  browseHints: (stored) => ({ questions: false, activities: false, ...mapOf(isFlag)(stored) }),
  activityStarts: mapOf(isFiniteNumber),
  completedGames: list(texts),
  dailyDone: flag,
  activityTier: text,

  tableGames: restoreTableGames,
  guessGames: restoreGuessGames,
  customGames: list(restoreCustomGames),

  pointHistory: list((stored) => soundRecords(stored, isPayment).slice(0, POINT_HISTORY_LENGTH)),
  rewardCounts: whenStored(mapOf(isFiniteNumber)),

  // A missing field counts as false here, whereas the next one is left out unless it is true.
  aiSelectionAvailable: (stored) => stored === true,
  aiWriterOutside: (stored) => stored === true || undefined,
  aiPreferences: whenStored((stored) =>
    soundFields<Partial<Record<Person, AiPreferences>>>(stored, {
      me: validAiPreferences,
      partner: validAiPreferences,
    }),
  ),
  aiCards: list((stored) => soundRecords(stored, isAiCard)),

  notificationsEnabled: flag,
  // The gaps are filled from the initial state, not from the current one.
  reminders: (stored) => ({ ...initialState.reminders, ...mapOf(isFlag)(stored) }),

  checkinFrequency: (stored) => (stored === 'weekly' ? 'weekly' : 'monthly'),
  // Without a stored array these two become empty, while the four lists that use `anything`
  // directly are left out.
  pairCheckins: (stored) => anything(stored) ?? [],
  userPosts: (stored) => anything(stored) ?? [],
  checkins: anything,
  moodPrompts: anything,
  likedStories: anything,
  savedStories: anything,
};

/**
 * Goes by the names in `restorers`, so a stored field that the table doesn't know never gets into
 * the result. From `{ dailyDone: false, selfName: 5 }` it takes `dailyDone: false`, leaves out
 * `selfName`, and adds the defaults of functions that always answer, such as `activePerson: 'me'`.
 */
export function restoredFields(stored: Record<string, unknown>): Partial<PairState> {
  return Object.fromEntries(
    Object.entries(restorers).flatMap(([name, restore]) => {
      const value = restore(stored[name]);
      // Only undefined means "leave out". A test for truth would also lose false, 0 and empty
      // lists or texts that were really stored.
      return value === undefined ? [] : [[name, value]];
    }),
  );
}
