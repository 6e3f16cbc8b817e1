import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { persons } from '@/domain/pair/persons';
import { isMomentMessage, memoryOfMessage } from '@/domain/space/memories';
import type { ActionOf, AnswerPlace, StoreAction } from './actions';
import { dateSurpriseKey } from './dates/dateSurprises';
import { invitationId } from './dialogue/invitations';
import { moodRequestKey } from './moods/moodReducer';
import { announcementId } from './notes/sharedNotes';
import { passedOn, syncResources } from './resources';

/**
 * What an action means to those who don't carry it out. Records have the names that `syncResources` gives them.
 */
export type Meaning<Action = StoreAction> = {
  /** What it writes as a whole. A refusal shows there, and the next version settles it. */
  writes?: (action: Action) => string[];
  /** The version of a record that it changes, and that need not be sent before it. */
  changes?: (action: Action) => string[];
  /** Photos and drawings that it brings. Each stands in the dialogue and in the moments. */
  photos?: (action: Action) => { id: string }[];
  /** To what it calls the partner: once that is gone, there is nothing to say. */
  calls?: (action: Action) => string[];
  deletes?: (action: Action) => string[];
  /** What it only refers to, and the server takes from there: without that, it would make something else of it. */
  copies?: (action: Action) => string[];
};

type Type = StoreAction['type'];

/** The record that an action is about. */
const own = (action: StoreAction) => [...syncResources(action)].slice(0, 1);
const others = (action: StoreAction) => [...syncResources(action)].slice(1);

const message = (id: string) => `message:${id}`;
export const placesOfPhoto = ({ id }: { id: string }) => [`memory:${memoryOfMessage(id)}`, message(id)];

const answerPlace = ({ id, cardId, person }: AnswerPlace) => `answer:${id}:${cardId}:${person}`;

/** One version of an answer. A person may have answered in the same place on another phone. */
export const answerAt = (place: AnswerPlace, time = place.givenAt) => `${answerPlace(place)}:${time}`;

const nothing = <Silent extends Type>(...types: Silent[]) =>
  Object.fromEntries(types.map((type) => [type, {}])) as Record<Silent, Meaning>;

/** A new type of action doesn't compile until it stands here, be it among those to which nothing of this applies. */
const meanings = {
  MESSAGE: {
    writes: (action) => (isMomentMessage(action.message) ? [] : own(action)),
    photos: (action) => (isMomentMessage(action.message) ? [action.message] : []),
    copies: (action) => passedOn(action.message),
  },
  VOICE_SEND: { writes: own },
  MESSAGE_DELETE: {
    deletes: (action) => [...own(action), ...(action.withdraws ? [answerAt(action.withdraws)] : [])],
  },

  // What the partner hasn't read of it goes once it is private.
  NOTE_SAVE: {
    writes: own,
    deletes: ({ note }) => (note.visibility === 'private' ? [message(announcementId(note.id))] : []),
  },
  NOTE_DELETE: { deletes: own },
  WISH_ADD: { writes: own },
  WISH_SAVE: { writes: own },
  WISH_DELETE: { deletes: own },
  EVENT_SAVE: { writes: own },
  EVENT_DELETE: { deletes: own },

  MOMENTS_CAPTURE: { photos: (action) => action.photos },
  MOMENT_SAVE: { writes: own, photos: (action) => action.photos, copies: others },
  MOMENT_ANSWER: { writes: (action) => [`answer:${action.id}`] },
  MOMENT_DELETE: { deletes: (action) => [...own(action), `answer:${action.id}`] },
  MOMENT_FROM_MESSAGE: { calls: (action) => placesOfPhoto(action).slice(0, 1), copies: own },
  MEMORY_ADD: { writes: own },
  MEMORY_SAVE: { writes: own },
  MEMORY_DELETE: { deletes: own },

  // What one does alone is an ordinary message to the other.
  SCENARIO_ANSWER: {
    writes: (action) => [
      answerPlace(action),
      answerAt(action, action.now),
      message(aloneMessageId(action.id)),
      ...own(action),
    ],
    changes: (action) => (action.change ? [answerAt(action)] : []),
  },
  INVITE: {
    calls: ({ gameId, dateId, now = 0 }) =>
      persons.map((by) => message(invitationId(by, gameId || dateId || '', now))),
  },
  MOOD_REQUEST: { calls: ({ now = 0 }) => persons.map((asked) => message(moodRequestKey(asked, now))) },
  TABLE_GAME_START: { calls: own },
  TABLE_GAME_CLOSE: { deletes: own },
  GUESS_START: { calls: own },
  GUESS_CLOSE: { deletes: own },
  DATE_SURPRISE_CREATE: { calls: (action) => [message(dateSurpriseKey(action.id))] },

  ...nothing('PERSON', 'PROFILE', 'AI_PREFERENCES', 'MY_NUANCES_SAVE', 'NOTIFICATIONS', 'REMINDER'),
  ...nothing('HYDRATE', 'RESET', 'RUBY_VISIT', 'HEART_TICK'),
  ...nothing('MESSAGE_LINK_PREVIEW', 'MESSAGE_REACT', 'MESSAGE_PIN', 'CHAT_READ'),
  ...nothing('INVITE_ACCEPT', 'INVITE_COMPLETE', 'DATE_SESSION_START', 'DATE_SESSION_FINISH'),
  ...nothing('MOOD_SAVE', 'MOOD', 'MOOD_CARE', 'MOOD_TICK', 'MOOD_NEXT', 'MOOD_PROPOSE'),
  ...nothing('MOOD_RESPOND', 'MOOD_CONFIRM', 'MOOD_FEEDBACK'),
  ...nothing('NOTE_CHECK', 'NOTE_LINK_PREVIEW', 'WISH_PREVIEW', 'WISH_TOGGLE', 'WISH_CATEGORY_CREATE'),
  ...nothing('WISH_BOARD_ADD', 'WISH_BOARD_PLACE', 'WISH_BOARD_UPDATE', 'WISH_BOARD_REMOVE'),
  ...nothing('WISH_BOARD_VIEW', 'MEMORIES_SAVE', 'MEMORY_CAPTION'),
  ...nothing('EVENT_PREVIEW', 'CALENDAR_REMINDER', 'CALENDAR_REMINDERS', 'CALENDAR_TICK'),
  ...nothing('SCENARIO_START', 'QUESTION_SEND', 'SCENARIO_PROPOSE', 'SCENARIO_NEXT', 'SCENARIO_SKIP'),
  ...nothing('DAILY_TASK_TICK', 'TASK_ENSURE', 'TASK_COMPLETE'),
  ...nothing('ACTIVITY_START', 'GAME_COMPLETE', 'PRACTICE_COMPLETE', 'ACTIVITY_FAVORITE_TOGGLE', 'DATE_SAVE'),
  ...nothing('SPARK_ADULT', 'SPARK_SEEN', 'QUESTION_DRAFT', 'SUGGESTION_DISMISS', 'BROWSE_HINT_SEEN', 'TIER'),
  ...nothing('TABLE_GAME_JOIN', 'TABLE_GAME_WAGER_DONE'),
  ...nothing('TABLE_GAME_REMATCH', 'TABLE_GAME_MOVE', 'TABLE_GAME_DRAW', 'TABLE_GAME_NEXT'),
  ...nothing('TABLE_GAME_ALIAS', 'TABLE_GAME_WISH'),
  ...nothing('GUESS_JOIN', 'GUESS_READY', 'GUESS_CHOOSE', 'GUESS_NEXT', 'GUESS_WAGER_DONE'),
  ...nothing('GAME_CREATE', 'ALIAS_WORDS_SAVE', 'LOCAL_GAME_ACTIONS'),
  ...nothing('STORY_LIKE', 'STORY_SAVE', 'POST_SUBMIT', 'CHECKIN', 'CHECKIN_FREQUENCY'),
  ...nothing('PAIR_CHECKIN_OPEN', 'PAIR_CHECKIN_SAVE'),
} satisfies { [Each in Type]: Meaning<ActionOf<Each>> };

/** A queue may hold an action that only a later version knows. */
export const meaningOf = (action: StoreAction): Meaning => (meanings[action.type] as Meaning) ?? {};
