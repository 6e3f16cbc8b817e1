import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { persons } from '@/domain/pair/persons';
import { isMomentMessage, memoryOfMessage } from '@/domain/space/memories';
import type { ActionOf, AnswerPlace, StoreAction } from './actions';
import { dateSurpriseKey } from './dates/dateSurprises';
import { invitationId } from './dialogue/invitations';
import { moodRequestKey } from './moods/moodReducer';
import { noteCardId } from './notes/sharedNotes';
import { type OneRecord, passedOn, recordOf, recordsOfMoment } from './resources';

/**
 * What an action is to the two. By it is known what was said to this partner and to no other (`isForPartner`), what makes a common
 * past of two who have only just met (`makesPast`), and what somebody who is alone takes along to where they meet (`goesAlong`).
 */
type Kind =
  /** Said to the partner, be it the one who will come. */
  | 'to anybody'
  /** Said to this partner: an answer, an invitation, something to do together. */
  | 'to this partner'
  /** Something new, or something that a person tells about themselves. */
  | 'new'
  /** Done to what the pair has. */
  | 'change'
  /** What somebody sets for themselves, wherever they are. */
  | 'choice'
  /** Sent by the phone itself, or of no weight. */
  | 'quiet';

/**
 * What an action means to those who don't carry it out. Each type has a kind and says whether it is about `sources`. The rest is
 * for the outbox, where records have the names that `syncResources` gives them.
 */
export type Meaning<Action = StoreAction> = {
  kind: Kind | ((action: Action) => Kind);
  /** Whether it may change or withdraw what selections were made from. */
  sources: boolean;
  /** The partner is to answer it. So the person is asked whether Kerno may send notifications. */
  expectsAnswer?: true;
  /** When it is refused, the reason shows beside its record. Any other refusal shows on every tab. */
  showsRefusal?: true;
  /** The record that it writes as a whole. After a refusal, the next version of the record settles it. */
  writes?: (action: Action) => string | undefined;
  /** The version of a record that it changes, and that need not be sent before it. */
  changes?: (action: Action) => string | undefined;
  /** Photos and drawings that it brings. Each stands in the dialogue and in the moments. */
  photos?: (action: Action) => { id: string }[];
  /** What else it brings: once any of that is gone, as an invitation's card, there is nothing to say. */
  calls?: (action: Action) => string[];
  deletes?: (action: Action) => string[];
  /** What it only refers to, and the server takes from there: without that, it would make something else of it. */
  copies?: (action: Action) => string[];
};

type Type = StoreAction['type'];

/** The one record that an action is about, and nothing else that it waits for. */
const own = (action: OneRecord) => [recordOf(action) ?? []].flat();

const message = (id: string) => `message:${id}`;
export const placesOfPhoto = ({ id }: { id: string }) => ({
  inMoments: `memory:${memoryOfMessage(id)}`,
  inDialogue: message(id),
});

const answerPlace = ({ id, cardId, person }: AnswerPlace) => `answer:${id}:${cardId}:${person}`;

/** One version of an answer. A person may have answered in the same place on another phone. */
const answerAt = (place: AnswerPlace, time = place.givenAt) => `${answerPlace(place)}:${time}`;

const toWhom = ({ message }: ActionOf<'MESSAGE' | 'VOICE_SEND'>) =>
  message.replyTo || message.forwardedFrom || message.sharedNote || message.sharedWish
    ? 'to this partner'
    : 'to anybody';

/** Types that are of no concern to the outbox, nor to selections. */
const only = <Alike extends Type>(kind: Kind, ...types: Alike[]) =>
  Object.fromEntries(types.map((type) => [type, { kind, sources: false }])) as Record<Alike, Meaning>;

/** A new type of action doesn't compile until it stands here, with a line of its own or among those at the end. */
const meanings = {
  // Selections outlive the few recent messages that they were made from, unless one is deleted.
  MESSAGE: {
    kind: toWhom,
    sources: false,
    showsRefusal: true,
    writes: (action) => (isMomentMessage(action.message) ? undefined : recordOf(action)),
    photos: (action) => (isMomentMessage(action.message) ? [action.message] : []),
    copies: (action) => passedOn(action.message),
  },
  VOICE_SEND: { kind: toWhom, sources: false, showsRefusal: true, writes: recordOf },
  MESSAGE_DELETE: {
    kind: 'change',
    sources: true,
    deletes: (action) => [...own(action), ...(action.withdraws ? [answerAt(action.withdraws)] : [])],
  },

  NOTE_SAVE: {
    kind: ({ base }) => (base ? 'change' : 'new'),
    sources: true,
    showsRefusal: true,
    writes: recordOf,
    // What the partner hasn't read of it goes once it is private.
    deletes: ({ note }) => (note.visibility === 'private' ? [message(noteCardId(note.id))] : []),
  },
  NOTE_DELETE: { kind: 'change', sources: true, deletes: own },
  WISH_ADD: { kind: 'new', sources: true, showsRefusal: true, writes: recordOf },
  WISH_SAVE: {
    kind: ({ edit }) => (edit ? 'change' : 'new'),
    sources: true,
    showsRefusal: true,
    writes: recordOf,
  },
  WISH_DELETE: { kind: 'change', sources: true, deletes: own },
  EVENT_SAVE: { kind: ({ edit }) => (edit ? 'change' : 'new'), sources: true, writes: recordOf },
  EVENT_DELETE: { kind: 'change', sources: true, deletes: own },

  MOMENTS_CAPTURE: { kind: 'new', sources: false, showsRefusal: true, photos: (action) => action.photos },
  MOMENT_SAVE: {
    kind: ({ source }) => (source.kind === 'own' ? 'new' : 'change'),
    sources: true,
    showsRefusal: true,
    writes: recordOf,
    photos: (action) => action.photos,
    copies: recordsOfMoment,
  },
  MOMENT_ANSWER: { kind: 'change', sources: true, writes: (action) => `answer:${action.id}` },
  MOMENT_DELETE: {
    kind: 'change',
    sources: true,
    deletes: (action) => [...own(action), `answer:${action.id}`],
  },
  MOMENT_FROM_MESSAGE: {
    kind: 'change',
    sources: false,
    calls: (action) => [placesOfPhoto(action).inMoments],
    copies: own,
  },
  MEMORY_ADD: { kind: 'new', sources: true, writes: recordOf },
  MEMORY_SAVE: { kind: 'change', sources: true, writes: recordOf },
  MEMORY_DELETE: { kind: 'change', sources: true, deletes: own },

  // What one does alone is an ordinary message to the other.
  SCENARIO_ANSWER: {
    kind: 'to this partner',
    sources: false,
    expectsAnswer: true,
    writes: answerPlace,
    calls: (action) => [answerAt(action, action.now), message(aloneMessageId(action.id)), ...own(action)],
    changes: (action) => (action.change ? answerAt(action) : undefined),
  },
  INVITE: {
    kind: 'to this partner',
    sources: false,
    expectsAnswer: true,
    calls: ({ gameId, dateId, now = 0 }) =>
      persons.map((by) => message(invitationId(by, gameId || dateId || '', now))),
  },
  MOOD_REQUEST: {
    kind: 'to this partner',
    sources: false,
    calls: ({ now = 0 }) => persons.map((asked) => message(moodRequestKey(asked, now))),
  },
  QUESTION_SEND: { kind: 'to this partner', sources: false, expectsAnswer: true },
  TABLE_GAME_START: { kind: 'to this partner', sources: false, expectsAnswer: true, calls: own },
  TABLE_GAME_CLOSE: { kind: 'change', sources: false, deletes: own },
  GUESS_START: { kind: 'to this partner', sources: false, calls: own },
  GUESS_CLOSE: { kind: 'change', sources: false, deletes: own },
  DATE_SURPRISE_CREATE: {
    kind: 'to anybody',
    sources: false,
    calls: (action) => [message(dateSurpriseKey(action.id))],
  },

  NOTE_CHECK: { kind: 'change', sources: true },
  WISH_TOGGLE: { kind: 'change', sources: true },
  MEMORY_CAPTION: { kind: 'change', sources: true },
  MEMORIES_SAVE: { kind: 'change', sources: true },
  MY_NUANCES_SAVE: { kind: 'new', sources: true },
  AI_PREFERENCES: { kind: 'choice', sources: true },
  SPARK_ADULT: { kind: 'choice', sources: true },

  ...only('to this partner', 'ACTIVITY_START', 'SCENARIO_START', 'SCENARIO_PROPOSE'),
  ...only('to this partner', 'TASK_COMPLETE', 'DATE_SESSION_START', 'MOOD_PROPOSE'),

  ...only('new', 'MOOD_SAVE', 'MOOD', 'MOOD_CARE', 'WISH_CATEGORY_CREATE'),
  ...only('new', 'ACTIVITY_FAVORITE_TOGGLE', 'GAME_CREATE', 'ALIAS_WORDS_SAVE'),

  ...only('change', 'MESSAGE_REACT', 'MESSAGE_PIN', 'INVITE_ACCEPT', 'INVITE_COMPLETE'),
  ...only('change', 'MOOD_NEXT', 'MOOD_RESPOND', 'MOOD_CONFIRM', 'MOOD_FEEDBACK'),
  ...only('change', 'WISH_BOARD_ADD', 'WISH_BOARD_PLACE', 'WISH_BOARD_UPDATE', 'WISH_BOARD_REMOVE'),
  ...only('change', 'EVENT_PREVIEW', 'DATE_SAVE', 'DATE_SESSION_FINISH', 'SCENARIO_NEXT', 'SCENARIO_SKIP'),
  ...only('change', 'GAME_COMPLETE', 'PRACTICE_COMPLETE', 'LOCAL_GAME_ACTIONS'),
  ...only('change', 'TABLE_GAME_JOIN', 'TABLE_GAME_REMATCH', 'TABLE_GAME_MOVE', 'TABLE_GAME_DRAW'),
  ...only('change', 'TABLE_GAME_NEXT', 'TABLE_GAME_ALIAS', 'TABLE_GAME_WISH', 'TABLE_GAME_WAGER_DONE'),
  ...only('change', 'GUESS_JOIN', 'GUESS_READY', 'GUESS_CHOOSE', 'GUESS_NEXT', 'GUESS_WAGER_DONE'),

  ...only('choice', 'NOTIFICATIONS', 'REMINDER'),

  ...only('quiet', 'CHAT_READ', 'MESSAGE_LINK_PREVIEW', 'NOTE_LINK_PREVIEW', 'WISH_PREVIEW'),
  ...only('quiet', 'CALENDAR_REMINDER', 'CALENDAR_REMINDERS', 'CALENDAR_TICK', 'DAILY_TASK_TICK'),
  ...only('quiet', 'TASK_ENSURE', 'RUBY_VISIT', 'TIER', 'BROWSE_HINT_SEEN', 'SUGGESTION_DISMISS'),
  // These stay on the phone.
  ...only('quiet', 'PERSON', 'PROFILE', 'HYDRATE', 'RESET', 'HEART_TICK', 'MOOD_TICK'),
  ...only('quiet', 'QUESTION_DRAFT', 'SPARK_SEEN', 'WISH_BOARD_VIEW'),
  // Of features that are gone.
  ...only('quiet', 'STORY_LIKE', 'STORY_SAVE', 'POST_SUBMIT', 'CHECKIN', 'CHECKIN_FREQUENCY'),
  ...only('quiet', 'PAIR_CHECKIN_OPEN'),
  PAIR_CHECKIN_SAVE: { kind: 'quiet', sources: false, expectsAnswer: true },
} satisfies { [Each in Type]: Meaning<ActionOf<Each>> };

/** A queue may hold an action that only a later version knows. */
const unknown: Meaning = { kind: 'change', sources: false };

export const meaningOf = (action: StoreAction): Meaning => (meanings[action.type] as Meaning) ?? unknown;

function isOf(action: StoreAction, ...kinds: Kind[]): boolean {
  const { kind } = meaningOf(action);
  return kinds.includes(typeof kind === 'function' ? kind(action) : kind);
}

export const isForPartner = (action: StoreAction) => isOf(action, 'to anybody', 'to this partner');

export const makesPast = (action: StoreAction) => !isOf(action, 'choice', 'quiet');

export const goesAlong = (action: StoreAction) => isOf(action, 'to anybody', 'new', 'choice');
