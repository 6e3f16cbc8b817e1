import type { LinkPreview } from '@/domain/base/common';
import type { Edit } from '@/domain/base/edits';
import type { AiOptionalSource, AiPreferences } from '@/domain/records/ai';
import type { SharedEvent } from '@/domain/records/calendar';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type {
  AliasMark,
  CustomGame,
  DeviceMode,
  TableGameId,
  TruthOrDareKind,
  WishCardRating,
} from '@/domain/records/games';
import type { Memory } from '@/domain/records/moments';
import type { MoodCare, MoodFeedbackEntry, MoodProposalStatus, MoodValue } from '@/domain/records/moods';
import type { Note, NoteBase, NoteCheck } from '@/domain/records/notes';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { AdultChoice, FavoriteActivity, MyNuancesAnswer } from '@/domain/records/preferences';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { Wish, WishBoardItem, WishBoardView } from '@/domain/records/wishes';
import type { MomentPhoto, MomentAction as SavedMomentAction } from '@/domain/space/moments';

/**
 * Everything that can change what a pair shares. Each family is what one feature's reducer takes.
 *
 * Whoever acts is the state's `activePerson`. An action that names the `person` as well does nothing once
 * somebody else has become the active one; only "PERSON" changes who that is.
 *
 * These types hold for the code that sends. What arrives from a queue, an older version or the network may
 * lack fields or hold others, so reducers still check what they rely on.
 */
export type StoreAction =
  | PairAction
  | DialogueAction
  | InvitationAction
  | MoodAction
  | NoteAction
  | WishAction
  | WishBoardAction
  | MomentAction
  | MemoryAction
  | CalendarAction
  | DateSurpriseAction
  | DateSessionAction
  | SessionAction
  | TaskAction
  | ActivityAction
  | PreferenceAction
  | TableGameAction
  | GuessGameAction
  | GameAction
  | RewardAction
  | RetiredAction;

export type ActionOf<Type extends StoreAction['type']> = Extract<StoreAction, { type: Type }>;

export type Reduce = (state: PairState, action: StoreAction) => PairState;

type Stamped = {
  /** When it was done, in milliseconds. Kept from then on: a replay gives the same result. */
  now?: number;
  /** The id of the partner for whom it was done. That one may have gone before it arrives. */
  to?: string;
  /** Added as it is sent: messages of which the partner isn't told, since the person has deleted them by now. */
  deletedSince?: string[];
};

/**
 * The state that a switch is to have. That makes switching idempotent: when both press it at the same moment, it is
 * switched once. Without it an action toggles.
 */
type Switched = { on?: boolean };

// --- The pair

export type PairAction = Stamped &
  (
    | { type: 'PERSON'; person: Person }
    | { type: 'PROFILE'; selfName: string; partnerName: string }
    /** With a `source` only that one was switched: the rest of `preferences` is what the phone knew of them. */
    | { type: 'AI_PREFERENCES'; person: Person; preferences: AiPreferences; source?: AiOptionalSource }
    /** `before` are the answers that the person began with. */
    | {
        type: 'MY_NUANCES_SAVE';
        person: Person;
        revision: string;
        answers: MyNuancesAnswer[];
        before?: MyNuancesAnswer[];
      }
    | { type: 'NOTIFICATIONS'; enabled: boolean }
    /** One switch of `reminders`. */
    | ({ type: 'REMINDER'; id: string } & Switched)
    /** Takes a state as any version may have stored it. Nothing sends it. */
    | { type: 'HYDRATE'; state: unknown }
    | { type: 'RESET' }
  );

// --- The dialogue

/** Whose answer to which card of which session. */
export type AnswerPlace = {
  id: string;
  cardId: string;
  person: Person;
  /** When it was given or reworded, as far as this phone has heard. */
  givenAt?: number;
};

export type DialogueAction = Stamped &
  /** `deleted` before it was sent: only its photo stays, in the moments. */
  (
    | { type: 'MESSAGE'; message: ChatMessage; deleted?: boolean }
    | { type: 'VOICE_SEND'; person: Person; message: ChatMessage }
    /** `text` is the message's text for which the preview was loaded. */
    | { type: 'MESSAGE_LINK_PREVIEW'; id: string; person: Person; text: string; preview: LinkPreview }
    | { type: 'MESSAGE_REACT'; id: string; emoji: string }
    | ({ type: 'MESSAGE_PIN'; id: string } & Switched)
    /** `withdraws` is the answer that goes with the message. `seen` is the version they had before them. */
    | { type: 'MESSAGE_DELETE'; id: string; withdraws?: AnswerPlace; seen?: string }
    /** `versions` holds what the device has shown. `through`, a revision of the dialogue, is for the server. */
    | { type: 'CHAT_READ'; person: Person; versions?: ReadMarks; through?: number }
  );

export type InvitationAction = Stamped &
  (
    | { type: 'INVITE'; title: string; gameId: string; dateId?: never }
    | { type: 'INVITE'; title: string; dateId: string; gameId?: never }
    /** `id` is the message with the invitation. */
    | { type: 'INVITE_ACCEPT'; id: string }
    | { type: 'INVITE_COMPLETE'; id: string }
  );

// --- Moods

export type MoodAction = Stamped &
  (
    | { type: 'MOOD_REQUEST' }
    | { type: 'MOOD_SAVE'; person: Person; day: DayStamp; mood: MoodValue; need?: string; care?: MoodCare }
    | { type: 'MOOD'; mood: MoodValue }
    | { type: 'MOOD_CARE'; care: MoodCare }
    | { type: 'MOOD_TICK' }
    /** `context` and `key` are those of the recommendation on the screen. */
    | { type: 'MOOD_NEXT'; context: string }
    | { type: 'MOOD_PROPOSE'; context: string; key: string }
    | { type: 'MOOD_RESPOND'; id: string; response: MoodResponse }
    | { type: 'MOOD_CONFIRM'; id: string }
    | { type: 'MOOD_FEEDBACK'; id: string; choice: MoodFeedbackEntry['choice'] }
  );

export type MoodResponse = Extract<MoodProposalStatus, 'accepted' | 'alternative' | 'declined'>;

// --- The shared space

/** Marks of what the person has seen in the record: see `withSeen`. */
export type Seen = { seen?: string[] };

/** The `base` of a save is what the person began to write on. */
export type NoteAction = Stamped &
  (
    | { type: 'NOTE_SAVE'; note: Note; base?: NoteBase }
    | ({ type: 'NOTE_DELETE'; id: string } & Seen)
    /** `index` is a place in the note's `checks`, and `item` what the person has seen there. */
    | { type: 'NOTE_CHECK'; id: string; index: number; item?: NoteCheck; line?: string }
    | {
        type: 'NOTE_LINK_PREVIEW';
        id: string;
        nodeId: string;
        url: string;
        preview: LinkPreview;
        person: Person;
      }
  );

export type WishAction = Stamped &
  (
    | { type: 'WISH_ADD'; wish: Wish }
    /** `edit` tells what has changed. New records need none. */
    | { type: 'WISH_SAVE'; wish: Wish; edit?: Edit }
    | { type: 'WISH_PREVIEW'; id: string; url: string; preview: LinkPreview }
    | ({ type: 'WISH_TOGGLE'; id: string } & Switched)
    | ({ type: 'WISH_DELETE'; id: string } & Seen)
    | { type: 'WISH_CATEGORY_CREATE'; name: string }
  );

export type WishBoardAction = Stamped &
  (
    | { type: 'WISH_BOARD_ADD'; wishIds: string[] }
    | { type: 'WISH_BOARD_PLACE'; wishId: string; x: number; y: number }
    | { type: 'WISH_BOARD_UPDATE'; wishId: string; patch: Partial<Omit<WishBoardItem, 'wishId'>> }
    | { type: 'WISH_BOARD_REMOVE'; wishId: string }
    | { type: 'WISH_BOARD_VIEW'; view: WishBoardView }
  );

/** Saved moments: "MOMENT_SAVE", "MOMENT_ANSWER" and "MOMENT_DELETE". */
export type MomentAction = Stamped & SavedMomentAction;

/** Photos and drawings. */
export type MemoryAction = Stamped &
  (
    | { type: 'MOMENTS_CAPTURE'; person: Person; photos: MomentPhoto[] }
    /** `id` is a message whose memory was deleted. */
    | { type: 'MOMENT_FROM_MESSAGE'; id: string }
    | { type: 'MEMORY_ADD'; memory: Memory }
    | { type: 'MEMORY_SAVE'; memory: Memory }
    | { type: 'MEMORIES_SAVE'; memories: Memory[] }
    | { type: 'MEMORY_CAPTION'; id: string; title: string }
    | { type: 'MEMORY_DELETE'; id: string }
  );

// --- The calendar and dates

export type CalendarAction = Stamped &
  (
    | { type: 'EVENT_SAVE'; event: SharedEvent; edit?: Edit }
    | ({ type: 'EVENT_DELETE'; id: string } & Seen)
    /** Shows in the dialogue how the reminder of an entry will read. */
    | { type: 'EVENT_PREVIEW'; id: string }
    /** With neither `time` nor `leadMinutes` the reminder keeps its timing; `leadMinutes` goes before `time`. */
    | { type: 'CALENDAR_REMINDER'; id: string; enabled: boolean; time?: string; leadMinutes?: number }
    | { type: 'CALENDAR_REMINDERS'; enabled: boolean }
    | { type: 'CALENDAR_TICK'; now: number }
  );

export type DateSurpriseAction = Stamped & {
  type: 'DATE_SURPRISE_CREATE';
  id: string;
  materialId: string;
  scheduledAt: number;
  preparation: string;
  /** How long before the date the partner is told; null for at once. `remindAt` goes before it. */
  leadMinutes: null | 60 | 120 | 1440;
  remindAt?: number;
  timezone: string;
};

export type DateSessionAction = Stamped &
  /** `previousId` is the material's last session that the sender knows of. Of two starts at once, one wins. */
  (
    | { type: 'DATE_SESSION_START'; id: string; materialId: string; previousId?: string }
    | { type: 'DATE_SESSION_FINISH'; id: string }
  );

// --- Activities

/** Questions and activities that both answer card by card. `id` is the session. */
export type SessionAction = Stamped &
  (
    | { type: 'SCENARIO_START'; session: ScenarioSession }
    | { type: 'QUESTION_SEND'; session: ScenarioSession }
    | { type: 'SCENARIO_PROPOSE'; id: string; cardId: string; person: Person; text: string }
    | { type: 'SCENARIO_NEXT'; id: string; cardId: string }
    | {
        type: 'SCENARIO_ANSWER';
        id: string;
        cardId: string;
        person: Person;
        answer: string;
        /** On an agreement: the wording that is answered. */
        proposalRevision?: number;
        /** It takes the place of this person's own answer, as long as the partner hasn't answered. */
        change?: boolean;
        /** Of the answer that it changes, as in `AnswerPlace`. */
        givenAt?: number;
        /** The person hadn't heard of an answer of the partner, or has waited for a connection: the open answers are news for them. */
        first?: boolean;
      }
    | { type: 'SCENARIO_SKIP'; id: string; cardId: string; person: Person }
  );

export type TaskAction = Stamped &
  (
    | { type: 'DAILY_TASK_TICK' }
    | { type: 'TASK_ENSURE'; day: DayStamp }
    /** A task that is played names the game, one that is written the answer. */
    | { type: 'TASK_COMPLETE'; day: DayStamp; gameId?: string; answer?: string }
  );

export type ActivityAction = Stamped &
  (
    | { type: 'ACTIVITY_START'; kind: FavoriteActivity['kind']; id: string; title: string }
    /** `rewardOnly` leaves the invitations to this game as they are. */
    | { type: 'GAME_COMPLETE'; id: string; taskDay?: DayStamp; rewardOnly?: boolean }
    | { type: 'PRACTICE_COMPLETE'; id: string }
  );

/** What a person likes, has seen, and has begun to write. */
export type PreferenceAction = Stamped &
  (
    | ({ type: 'ACTIVITY_FAVORITE_TOGGLE'; item: FavoriteActivity } & Switched)
    | { type: 'DATE_SAVE'; id: string }
    | { type: 'SPARK_ADULT'; person: Person; choice: Exclude<AdultChoice, 'ask'> }
    | { type: 'SPARK_SEEN'; person: Person; key: string }
    | { type: 'QUESTION_DRAFT'; person: Person; key: string; text: string }
    | { type: 'SUGGESTION_DISMISS'; key: string }
    | { type: 'BROWSE_HINT_SEEN'; kind: keyof PairState['browseHints'] }
    | { type: 'TIER'; tier: PairState['activityTier'] }
  );

// --- Games

/** A move names the round and the revision that it was made on, and is refused on any other. */
type TableMove = { id: string; round: number; revision: number };

export type TableGameAction = Stamped &
  (
    | {
        type: 'TABLE_GAME_START';
        id: string;
        gameId: TableGameId;
        mode: DeviceMode;
        wager?: string;
        /** Of the person who starts the game. */
        adultConsent?: boolean;
        /** Of both, when they share one phone. */
        localConsent?: boolean;
      }
    | { type: 'TABLE_GAME_JOIN'; id: string; accept: boolean; adultConsent?: boolean }
    /** `discard` gives an unfinished game up, without a reward. */
    | { type: 'TABLE_GAME_CLOSE'; id: string; discard?: boolean }
    | { type: 'TABLE_GAME_WAGER_DONE'; id: string }
    | (TableMove & { type: 'TABLE_GAME_REMATCH' })
    /** `index` is a cell of the board. */
    | (TableMove & { type: 'TABLE_GAME_MOVE'; index: number })
    | (TableMove & { type: 'TABLE_GAME_DRAW'; kind: TruthOrDareKind })
    | (TableMove & { type: 'TABLE_GAME_NEXT'; answer?: string; skip?: boolean })
    | (TableMove & { type: 'TABLE_GAME_ALIAS' } & AliasMove)
    | (TableMove & { type: 'TABLE_GAME_WISH' } & WishCardMove)
  );

/** `elapsedMs` is counted from the start of the turn by the phone that plays, whatever its clock says. */
export type AliasMove =
  | { move: 'start'; startedAt?: number }
  /** `position` is the place of the marked word in the turn. */
  | { move: AliasMark; position: number; elapsedMs?: number }
  | { move: 'timeout' | 'next'; elapsedMs?: number };

export type WishCardMove =
  | { move: 'draw' | 'reveal' | 'offer' }
  /** "answer" takes the questions in order and reveals the task after the second. */
  | { move: 'rate' | 'answer'; question: 0 | 1; rating: NonNullable<WishCardRating> }
  | { move: 'finish'; skip?: boolean }
  | { move: 'buyout'; amount: number }
  | { move: 'purchase'; cardId: string }
  | { move: 'set-points'; target: Person; points: number }
  | { move: 'transfer'; from: Person; amount: number };

/** `index` is the round that the sender saw: a late or repeated tap does nothing. */
export type GuessGameAction = Stamped &
  (
    | {
        type: 'GUESS_START';
        id: string;
        collectionId: string;
        /** Absent: one device. */
        mode?: DeviceMode;
        adultConsent?: boolean;
        wager?: string;
      }
    | { type: 'GUESS_JOIN'; id: string; adultConsent?: boolean }
    | { type: 'GUESS_READY'; id: string; index: number }
    | { type: 'GUESS_CHOOSE'; id: string; index: number; stage: 'self' | 'guess'; option: number }
    | { type: 'GUESS_NEXT'; id: string; index: number }
    | { type: 'GUESS_CLOSE'; id: string }
    | { type: 'GUESS_WAGER_DONE'; id: string }
  );

export type GameAction = Stamped &
  (
    | { type: 'GAME_CREATE'; game: CustomGame }
    /** `before` are the words that the person began with. */
    | { type: 'ALIAS_WORDS_SAVE'; words: string[]; before?: string[] }
    /** Moves of games on this one phone, 1 to 100 of them. Either all are taken or none. */
    | { type: 'LOCAL_GAME_ACTIONS'; actions: StoreAction[] }
  );

// --- Rewards

export type RewardAction = Stamped &
  /** The first visit of the day. East of Greenwich the offset is positive. */
  ({ type: 'RUBY_VISIT'; utcOffsetMinutes: number } | { type: 'HEART_TICK' });

// --- Gone

/** Of features that are gone. Older versions may still have them in their queues; they change nothing. */
export type RetiredAction = Stamped & {
  type:
    | 'STORY_LIKE'
    | 'STORY_SAVE'
    | 'POST_SUBMIT'
    | 'CHECKIN'
    | 'CHECKIN_FREQUENCY'
    | 'PAIR_CHECKIN_OPEN'
    | 'PAIR_CHECKIN_SAVE';
  [field: string]: unknown;
};
