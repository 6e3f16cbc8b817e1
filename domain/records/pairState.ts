import type { DayStamp, Person } from '@/domain/base/common';
import type { AiCard, AiPreferences } from './ai';
import type { CheckinSchedule, ReminderPreference, SharedEvent } from './calendar';
import type { DateSession, DateSurprise } from './dates';
import type { ChatMessage, ChatPage, ReadMarks } from './dialogue';
import type { CustomGame, GuessGame, TableGame } from './games';
import type { Memory, SavedMoment } from './moments';
import type { MoodFeedbackEntry, MoodProposal, MoodRecord, MoodRotation, MoodValue } from './moods';
import type { Note } from './notes';
import type { ActivitySpark, AgeClass, MessageStreak, MyNuances, PairFavorite } from './preferences';
import type { Heart, PointHistoryEntry, RewardCounts } from './rewards';
import type { ScenarioSession } from './sessions';
import type { DailyTaskRecord } from './tasks';
import type { Wish, WishBoardItem, WishBoardView } from './wishes';

export type { DayStamp, Person } from '@/domain/base/common';

/**
 * Everything that a pair shares, in one record. The server stores it, both phones hold a copy, and all of
 * them change it with the same reducer. It travels as JSON, so an absent field and an undefined one are the
 * same. An action doesn't change the lists and records of the state before it, but makes new ones in their place
 * (`domain/base/copies.ts`). So a part that is still the same object has the same content.
 *
 * Times are whole milliseconds since 1970.
 *
 * **There is no migration of records.** The server hands them out as they were written, however long ago. So a new
 * field of a record stays optional for good, and whoever reads it says what its absence means. An old field keeps its
 * name and meaning. See "Where a change begins" in CONTRIBUTING.
 */
export type PairState = {
  schemaVersion: number;
  /** False in `emptyState`, and true once the state has the pair's own data. */
  hydrated: boolean;

  // The two people
  /** The member who uses this device, and the one who acts in every action reduced on this state. */
  activePerson: Person;
  selfName: string;
  partnerName: string;
  /** The name of a partner who has left the pair. It stays under what they have written. */
  formerNames?: Partial<Record<Person, string>>;
  togetherSince: DayStamp;
  /** Sent by the server, for members whose birthday is not in the calendar. */
  profileAges?: Partial<Record<Person, AgeClass>>;
  personalNuances: Partial<Record<Person, MyNuances>>;

  // The dialogue
  /** In the order of arrival. */
  messages: ChatMessage[];
  chatRead: Record<Person, ReadMarks>;
  chatPage?: ChatPage;
  /** Newest first, at most 30. */
  recentReactionEmojis: Record<Person, string[]>;
  /** The suggestions that each person has hidden in their dialogue, by keys such as "daily-task:2026-03-10". */
  dismissedSuggestions: Record<Person, string[]>;
  streaks: Record<Person, MessageStreak>;

  // Moods
  moods: Record<Person, MoodRecord | null>;
  /** The last mood set, whoever set it. */
  mood: MoodValue | null;
  moodDay: DayStamp;
  moodRotation: MoodRotation;
  moodProposals: MoodProposal[];
  /** Oldest first, at most 160. */
  moodFeedback: MoodFeedbackEntry[];

  // Notes, wishes and moments
  notes: Note[];
  /** Newest first. */
  wishes: Wish[];
  /** The categories that each person has created, also those without any wish. */
  wishCategories: Record<Person, string[]>;
  wishBoard: WishBoardItem[];
  wishBoardView: WishBoardView;
  /** Newest first. */
  memories: Memory[];
  /** Newest first. */
  savedMoments: SavedMoment[];
  /** Photos whose memories were deleted, so that no new ones are made: "message:" or "moment:" and an id. */
  momentExclusions: string[];

  // The calendar
  sharedEvents: SharedEvent[];
  /** By entry id. */
  calendarPreferences: Record<Person, Record<string, ReminderPreference>>;
  calendarRemindersEnabled: Record<Person, boolean>;
  /** By person and entry id, joined by a colon: the time of the last delivered reminder. Older keys lack the person. */
  calendarNotices: Record<string, number>;
  /** Reminders that fell due before this time are never delivered. */
  calendarStartedAt: number;

  // Activities
  scenarioSessions: ScenarioSession[];
  dailyTasks: Record<DayStamp, DailyTaskRecord>;
  dateSessions: DateSession[];
  dateSurprises: DateSurprise[];
  /** The ids of the saved date ideas. They also stand in `favoriteActivities`, and both lists change together. */
  savedDates: string[];
  favoriteActivities: PairFavorite[];
  activitySpark: ActivitySpark;
  /** Unfinished answers. The key names what is answered, such as "session:" with the ids of a session and its card. */
  questionDrafts: Record<string, Partial<Record<Person, string>>>;
  browseHints: { questions: boolean; activities: boolean };
  /** When a person last began a game or date. The key is the person, "game" or "date", and its id, joined by colons. */
  activityStarts: Record<string, number>;
  completedBy: Record<Person, string[]>;
  completedGames: string[];
  dailyDone: boolean;
  activityTier: string;

  // Games
  tableGames: TableGame[];
  guessGames: GuessGame[];
  /** Newest first. */
  customGames: CustomGame[];
  /** The pair's own words for the word game. */
  aliasWords?: string[];

  // Rewards
  /** The common balance: points, and rubies once the pair has them. */
  activityPoints: number;
  heart: Heart;
  /** Newest first, at most 160. */
  pointHistory: PointHistoryEntry[];
  rewardCounts: RewardCounts;

  // Questions and small activities that the server makes for the pair
  aiSelectionAvailable: boolean;
  /** An outside service writes the questions and activities, and gets to read parts of what the two have shared. */
  aiWriterOutside?: boolean;
  aiPreferences: Partial<Record<Person, AiPreferences>>;
  aiCards: AiCard[];

  // Notifications
  notificationsEnabled: boolean;
  /**
   * Switches by the id of a reminder, a calendar entry or a kind of push notice. A missing one is on when its id
   * begins with "push", and off otherwise.
   */
  reminders: Record<string, boolean>;

  // Of features that are gone. Nothing reads these any more; they are kept as they were stored.
  checkinFrequency: 'monthly' | 'weekly';
  checkinSchedule?: CheckinSchedule;
  checkinReminderAt?: number;
  pairCheckins: unknown[];
  checkins: unknown[];
  moodPrompts: unknown[];
  userPosts: unknown[];
  likedStories: unknown[];
  savedStories: unknown[];
};
