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
 * The person who acts is the state's `activePerson`, and only "PERSON" changes who that is. An action that also names
 * a `person` does nothing if that is the other one.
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
  /** When the person did it, in milliseconds. It stays the same, so a replay gives the same result. */
  now?: number;
  /** The id of the partner for whom the person did it. The two may have parted before the action arrives. */
  to?: string;
  /** It is for nobody yet: the phone knew of no partner, though one may have come before the action arrives. */
  alone?: true;
  /** Ids of messages that the phone's next actions will delete. The partner gets no notices of these messages. */
  deletedSince?: string[];
};

/**
 * `on` is the state that a switch is to have: when both partners press it at the same moment, it is switched once.
 * Without `on`, the action changes whatever state there is to the other one.
 */
type Switched = { on?: boolean };

// --- The two people and their settings

export type PairAction = Stamped &
  (
    | { type: 'PERSON'; person: Person }
    | { type: 'PROFILE'; selfName: string; partnerName: string }
    /** With a `source`, the person has switched only that one, and the rest of `preferences` may be outdated. */
    | { type: 'AI_PREFERENCES'; person: Person; preferences: AiPreferences; source?: AiOptionalSource }
    /** `before`: the person's answers as they were before this change. */
    | {
        type: 'MY_NUANCES_SAVE';
        person: Person;
        revision: string;
        answers: MyNuancesAnswer[];
        before?: MyNuancesAnswer[];
      }
    | { type: 'NOTIFICATIONS'; enabled: boolean }
    /** `id` names one of the switches in the state's `reminders`. */
    | ({ type: 'REMINDER'; id: string } & Switched)
    /** Restores a state that any version may have stored. Nothing sends this action at present. */
    | { type: 'HYDRATE'; state: unknown }
    | { type: 'RESET' }
  );

// --- The dialogue

/** Names one answer: by the session (`id`), the card and the person who gave it. */
export type AnswerPlace = {
  id: string;
  cardId: string;
  person: Person;
  /** When the answer was given or last reworded, as far as this phone knows. */
  givenAt?: number;
};

export type DialogueAction = Stamped &
  /** `deleted`: the person deleted the message before it was sent. Only its photo is kept, among the moments. */
  (
    | { type: 'MESSAGE'; message: ChatMessage; deleted?: boolean }
    | { type: 'VOICE_SEND'; person: Person; message: ChatMessage }
    /** `text` is the message's text for which the preview was loaded. */
    | { type: 'MESSAGE_LINK_PREVIEW'; id: string; person: Person; text: string; preview: LinkPreview }
    | { type: 'MESSAGE_REACT'; id: string; emoji: string }
    | ({ type: 'MESSAGE_PIN'; id: string } & Switched)
    /**
     * `withdraws`: the person's own answer for which the message stands, and which is taken back with it. `seen`: the
     * version of the message that the person saw.
     */
    | { type: 'MESSAGE_DELETE'; id: string; withdraws?: AnswerPlace; seen?: string }
    /**
     * `versions`: the messages that the person has seen. `through`: up to this revision of the dialogue, the server
     * also marks messages as read that the phone hasn't loaded.
     */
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

// --- Notes, wishes and moments

/** With a deletion: which texts of the record the person knew, as hashes. See `withSeen`. */
export type Seen = { seen?: string[] };

/**
 * `base`: the note as it was when the person began to change it. It tells the person's changes from those that the
 * partner has saved since, so that both are kept.
 */
export type NoteAction = Stamped &
  (
    | { type: 'NOTE_SAVE'; note: Note; base?: NoteBase }
    | ({ type: 'NOTE_DELETE'; id: string } & Seen)
    /**
     * `index`: a place in the note's `checks`. `item`: the entry there, as the person saw it. `line`: the id of the
     * line in the note's `document` that the entry stands for.
     */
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
    /** `edit` says which fields the person has changed. New wishes need none. */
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
    /** Keeps the photo or drawing of the message `id` as a memory again, after that memory was deleted. */
    | { type: 'MOMENT_FROM_MESSAGE'; id: string }
    | { type: 'MEMORY_ADD'; memory: Memory }
    | { type: 'MEMORY_SAVE'; memory: Memory }
    | { type: 'MEMORIES_SAVE'; memories: Memory[] }
    | { type: 'MEMORY_CAPTION'; id: string; title: string }
    | { type: 'MEMORY_DELETE'; id: string }
  );

// --- The calendar, and dates for two

export type CalendarAction = Stamped &
  (
    | { type: 'EVENT_SAVE'; event: SharedEvent; edit?: Edit }
    | ({ type: 'EVENT_DELETE'; id: string } & Seen)
    /** Shows in the dialogue how the reminder of an entry will read. */
    | { type: 'EVENT_PREVIEW'; id: string }
    /** With neither `time` nor `leadMinutes`, the reminder keeps its time. With both, `leadMinutes` counts. */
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
  /** How long before the date the partner is told; null for at once. If there is a `remindAt`, that counts instead. */
  leadMinutes: null | 60 | 120 | 1440;
  remindAt?: number;
  timezone: string;
};

export type DateSessionAction = Stamped &
  /**
   * `previousId`: the last session of the same material that the sender knows of. If both partners start one at the
   * same time, only the start that arrives first counts.
   */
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
        /** On a card where the two agree on a text: the revision of the proposed text that the person has answered. */
        proposalRevision?: number;
        /** The answer replaces the person's earlier one, as long as the partner hasn't answered. */
        change?: boolean;
        /** With `change`: when the earlier answer was given, as in `AnswerPlace`. */
        givenAt?: number;
        /**
         * The person may not know that both have answered: their phone showed no answer of the partner, or theirs was
         * sent late. So the message with both answers counts as unread for them, too.
         */
        first?: boolean;
      }
    | { type: 'SCENARIO_SKIP'; id: string; cardId: string; person: Person }
  );

export type TaskAction = Stamped &
  (
    | { type: 'DAILY_TASK_TICK' }
    | { type: 'TASK_ENSURE'; day: DayStamp }
    /** For a task that is a game, `gameId` is what was played. For a written one, `answer` is the text. */
    | { type: 'TASK_COMPLETE'; day: DayStamp; gameId?: string; answer?: string }
  );

export type ActivityAction = Stamped &
  (
    | { type: 'ACTIVITY_START'; kind: FavoriteActivity['kind']; id: string; title: string }
    /** Also confirms that an accepted invitation to this game took place, unless `rewardOnly` is set. */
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

/** A move names the round and the revision of the game that the player saw. On any other it does nothing. */
type TableMove = { id: string; round: number; revision: number };

export type TableGameAction = Stamped &
  (
    | {
        type: 'TABLE_GAME_START';
        id: string;
        gameId: TableGameId;
        mode: DeviceMode;
        wager?: string;
        /** The person who starts the game agrees to its content for adults. */
        adultConsent?: boolean;
        /** On a phone that the two share, the partner agrees to it as well. */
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
  /** `position`: which word of the turn is marked. */
  | { move: AliasMark; position: number; elapsedMs?: number }
  | { move: 'timeout' | 'next'; elapsedMs?: number };

export type WishCardMove =
  | { move: 'draw' | 'reveal' | 'offer' }
  /** Rates the answer to a question. With "answer", the two are rated in order, and the second opens the task. */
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
        /** Whether the two play on one phone or on two. Absent: on one. */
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
    /** `before`: the words as they were before the person changed them. */
    | { type: 'ALIAS_WORDS_SAVE'; words: string[]; before?: string[] }
    /** Moves of games on this one phone, 1 to 100 of them. Either all are taken or none. */
    | { type: 'LOCAL_GAME_ACTIONS'; actions: StoreAction[] }
  );

// --- Rewards

export type RewardAction = Stamped &
  /** "RUBY_VISIT" is sent once a day, and anew in another time zone. East of Greenwich the offset is positive. */
  ({ type: 'RUBY_VISIT'; utcOffsetMinutes: number } | { type: 'HEART_TICK' });

// --- Removed features

/** Actions of features that were removed. Phones with an older version may still send them; they change nothing. */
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
