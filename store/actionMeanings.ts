import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { persons } from '@/domain/pair/persons';
import { isMomentMessage, memoryOfMessage } from '@/domain/space/memories';
import type { ActionOf, AnswerPlace, StoreAction } from './actions';
import { dateSurpriseKey } from './dates/dateSurprises';
import { invitationId } from './dialogue/invitations';
import { guessGameKey, tableGameKey } from './games/gameInvitations';
import { moodRequestKey } from './moods/moodReducer';
import { noteCardId } from './notes/sharedNotes';
import { type OneRecord, passedOn, recordOf, recordsOfMoment } from './resources';

/**
 * What an action is between the two partners. Three questions are decided by it:
 *
 * - `isForPartner`: is it said to one partner, so that no other one may ever get it?
 * - `makesPast`: is it something that people do in a pair? Once both partners of a new pair have done such a thing, all
 *   that the pair has belongs to both.
 * - `goesAlong`: if somebody has done it while alone and then joins another pair, is it taken along?
 */
type Kind =
  /** Said to the partner, such as an ordinary message. Somebody who is alone can write one as well. */
  | 'to anybody'
  /** Said to the partner about something between these two: an answer, an invitation, something to do together. */
  | 'to this partner'
  /** Something new, such as a wish, or something that a person tells about themselves, such as a mood. */
  | 'new'
  /** A change of something that the pair already has. */
  | 'change'
  /** What a person sets for themselves. It holds in whatever pair they are. */
  | 'choice'
  /** Sent by the phone itself, or too slight to count as something that they do together. */
  | 'quiet';

/**
 * What the code has to know of an action apart from how it changes the state. From the fields after `showsRefusal`,
 * `superseded.ts` finds out which waiting actions needn't be sent any more. These fields name records as
 * `syncResources` does, such as "note:ID".
 */
export type Meaning<Action = StoreAction> = {
  kind: Kind | ((action: Action) => Kind);
  /**
   * Whether it may change or delete something from which AI cards were made: `invalidateAiCards` then looks at them.
   */
  sources: boolean;
  /** The partner is to answer it. So the person is asked whether Kerno may send notifications. */
  expectsAnswer?: true;
  /** When it is refused, the reason shows beside its record. Any other refusal shows on every tab. */
  showsRefusal?: true;
  /**
   * The record that it writes as a whole. If the server has refused it and the person saves the record again, only the
   * new version is sent.
   */
  writes?: (action: Action) => string | undefined;
  /**
   * The earlier version that it replaces, such as the first wording of an answer. If that wasn't sent yet, it never is.
   */
  replaces?: (action: Action) => string | undefined;
  /** Photos and drawings that it brings. Each stands in the dialogue and in the moments. */
  photos?: (action: Action) => { id: string }[];
  /**
   * What else it brings, such as the card of an invitation. If the person deletes any of that before the action is
   * sent, the action needn't be sent.
   */
  calls?: (action: Action) => string[];
  /** The records that it deletes. Waiting actions that were to create them needn't be sent any more. */
  deletes?: (action: Action) => string[];
  /** Records from which the server copies, such as a wish that is passed on. They are sent even if deleted since. */
  copies?: (action: Action) => string[];
};

type Type = StoreAction['type'];

/** The one record that an action is about, without other records that it touches, such as the message it replies to. */
const own = (action: OneRecord) => [recordOf(action) ?? []].flat();

const message = (id: string) => `message:${id}`;
/** The two records in which the photo of the message `id` shows. Each can be deleted without the other. */
export const placesOfPhoto = ({ id }: { id: string }) => ({
  inMoments: `memory:${memoryOfMessage(id)}`,
  inDialogue: message(id),
});

const answerPlace = ({ id, cardId, person }: AnswerPlace) => `answer:${id}:${cardId}:${person}`;

/** One version of an answer, known by its time. */
const answerAt = (place: AnswerPlace, time = place.givenAt) => `${answerPlace(place)}:${time}`;

const toWhom = ({ message }: ActionOf<'MESSAGE' | 'VOICE_SEND'>) =>
  message.replyTo || message.forwardedFrom || message.sharedNote || message.sharedWish
    ? 'to this partner'
    : 'to anybody';

/** Entries of `meanings` for types of which nothing but the kind matters. */
const only = <Alike extends Type>(kind: Kind, ...types: Alike[]) =>
  Object.fromEntries(types.map((type) => [type, { kind, sources: false }])) as Record<Alike, Meaning>;

/** A new type of action doesn't compile until it stands here, with a line of its own or among those at the end. */
const meanings = {
  // `sources` is false: a new message changes nothing from which AI cards were made.
  MESSAGE: {
    kind: toWhom,
    sources: false,
    showsRefusal: true,
    // A photo or drawing shows both in the dialogue and in the moments, so `photos` names it, and not `writes`.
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
    // Once a note is private, the card that was to show it to the partner needn't be sent any more.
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
  EVENT_SAVE: {
    kind: ({ edit, event }) =>
      event.profileKey === 'anniversary' ? 'to anybody' : edit && !edit.isNew ? 'change' : 'new',
    sources: true,
    writes: recordOf,
  },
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

  // In a "one-way" activity one partner answers alone, and the other gets an ordinary message (`aloneMessageId`).
  SCENARIO_ANSWER: {
    kind: 'to this partner',
    sources: false,
    expectsAnswer: true,
    writes: answerPlace,
    calls: (action) => [answerAt(action, action.now), message(aloneMessageId(action.id)), ...own(action)],
    replaces: (action) => (action.change ? answerAt(action) : undefined),
  },
  INVITE: {
    kind: 'to this partner',
    sources: false,
    expectsAnswer: true,
    // The card's id depends on who invites. The action doesn't say that, so the ids for both persons are given.
    calls: ({ gameId, dateId, now = 0 }) =>
      persons.map((by) => message(invitationId(by, gameId || dateId || '', now))),
  },
  MOOD_REQUEST: {
    kind: 'to this partner',
    sources: false,
    // The card's id depends on who is asked, which the action doesn't say either.
    calls: ({ now = 0 }) => persons.map((asked) => message(moodRequestKey(asked, now))),
  },
  QUESTION_SEND: { kind: 'to this partner', sources: false, expectsAnswer: true },
  TABLE_GAME_START: {
    kind: 'to this partner',
    sources: false,
    expectsAnswer: true,
    calls: (action) => [...own(action), message(tableGameKey(action.id))],
  },
  TABLE_GAME_REMATCH: { kind: 'change', sources: false, calls: own },
  TABLE_GAME_CLOSE: { kind: 'change', sources: false, deletes: own },
  GUESS_START: {
    kind: 'to this partner',
    sources: false,
    calls: (action) => [...own(action), message(guessGameKey(action.id))],
  },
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
  MY_NUANCES_SAVE: { kind: 'to anybody', sources: true, writes: () => 'my-nuances' },
  AI_PREFERENCES: { kind: 'choice', sources: true },
  SPARK_ADULT: { kind: 'choice', sources: true },

  ...only('to this partner', 'ACTIVITY_START', 'SCENARIO_START', 'SCENARIO_PROPOSE'),
  ...only('to this partner', 'TASK_COMPLETE', 'DATE_SESSION_START', 'MOOD_PROPOSE', 'LOCAL_GAME_ACTIONS'),

  ...only('new', 'MOOD_SAVE', 'MOOD', 'MOOD_CARE', 'WISH_CATEGORY_CREATE'),
  ...only('new', 'ACTIVITY_FAVORITE_TOGGLE', 'GAME_CREATE'),

  ...only('change', 'MESSAGE_REACT', 'MESSAGE_PIN', 'INVITE_ACCEPT', 'INVITE_COMPLETE'),
  ...only('change', 'MOOD_NEXT', 'MOOD_RESPOND', 'MOOD_CONFIRM', 'MOOD_FEEDBACK'),
  ...only('change', 'WISH_BOARD_ADD', 'WISH_BOARD_PLACE', 'WISH_BOARD_UPDATE', 'WISH_BOARD_REMOVE'),
  ...only('change', 'EVENT_PREVIEW', 'DATE_SAVE', 'DATE_SESSION_FINISH', 'SCENARIO_NEXT', 'SCENARIO_SKIP'),
  ...only('change', 'GAME_COMPLETE', 'PRACTICE_COMPLETE', 'ALIAS_WORDS_SAVE'),
  ...only('change', 'TABLE_GAME_JOIN', 'TABLE_GAME_MOVE', 'TABLE_GAME_DRAW'),
  ...only('change', 'TABLE_GAME_NEXT', 'TABLE_GAME_ALIAS', 'TABLE_GAME_WISH', 'TABLE_GAME_WAGER_DONE'),
  ...only('change', 'GUESS_JOIN', 'GUESS_READY', 'GUESS_CHOOSE', 'GUESS_NEXT', 'GUESS_WAGER_DONE'),

  ...only('choice', 'NOTIFICATIONS', 'REMINDER'),

  ...only('quiet', 'CHAT_READ', 'MESSAGE_LINK_PREVIEW', 'NOTE_LINK_PREVIEW', 'WISH_PREVIEW'),
  ...only('quiet', 'CALENDAR_REMINDER', 'CALENDAR_REMINDERS', 'CALENDAR_TICK', 'DAILY_TASK_TICK'),
  ...only('quiet', 'TASK_ENSURE', 'RUBY_VISIT', 'TIER', 'BROWSE_HINT_SEEN', 'SUGGESTION_DISMISS'),
  // These stay on the phone.
  ...only('quiet', 'PERSON', 'PROFILE', 'HYDRATE', 'RESET', 'HEART_TICK', 'MOOD_TICK'),
  ...only('quiet', 'QUESTION_DRAFT', 'SPARK_SEEN', 'WISH_BOARD_VIEW'),
  // Actions of features that were removed.
  ...only('quiet', 'STORY_LIKE', 'STORY_SAVE', 'POST_SUBMIT', 'CHECKIN', 'CHECKIN_FREQUENCY'),
  ...only('quiet', 'PAIR_CHECKIN_OPEN'),
  PAIR_CHECKIN_SAVE: { kind: 'quiet', sources: false, expectsAnswer: true },
} satisfies { [Each in Type]: Meaning<ActionOf<Each>> };

/**
 * For a type that is missing above: the device may still keep an action that a newer version of the application has
 * stored.
 */
const unknown: Meaning = { kind: 'change', sources: false };

export const meaningOf = (action: StoreAction): Meaning => (meanings[action.type] as Meaning) ?? unknown;

function isOf(action: StoreAction, ...kinds: Kind[]): boolean {
  const { kind } = meaningOf(action);
  return kinds.includes(typeof kind === 'function' ? kind(action) : kind);
}

export const isForPartner = (action: StoreAction) => isOf(action, 'to anybody', 'to this partner');

/** Whether somebody has done it while alone for whoever comes next, such as planning a secret date. */
export const isForAnybody = (action: StoreAction) =>
  isOf(action, 'to anybody') && !action.to && action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND';

export const makesPast = (action: StoreAction) => !isOf(action, 'choice', 'quiet');

export const goesAlong = (action: StoreAction) => isOf(action, 'to anybody', 'new', 'choice');
