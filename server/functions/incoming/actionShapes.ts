import { isRecord } from '@/domain/base/shapes';
import type { FavoriteActivity, MyNuancesAnswer } from '@/domain/records/preferences';
import { Refusal } from '@/server/functions/refusal';
import type { ActionOf, AnswerPlace, RetiredAction, StoreAction } from '@/store/actions';
import { tableGameIds } from '@/store/games/tableGameList';
import { linkPreview, message } from './messageShape';
import {
  activityKind,
  aiPreferences,
  customGame,
  edit,
  event,
  MOST_PHOTOS,
  memory,
  momentSource,
  note,
  noteBase,
  noteCheck,
  person,
  photos,
  session,
  wish,
} from './recordShapes';
import {
  atMost,
  byKey,
  flag,
  key,
  listOf,
  number,
  oneOf,
  optional,
  record,
  type Shape,
  type Shapes,
  text,
  time,
  title,
  uuid,
} from './shapes';

/** Phones never send these actions: they change what only the phone keeps, or replace the state as a whole. */
type OnPhonesOnly =
  | 'PERSON'
  | 'PROFILE'
  | 'RESET'
  | 'HYDRATE'
  | 'HEART_TICK'
  | 'MOOD_TICK'
  | 'QUESTION_DRAFT'
  | 'SPARK_SEEN'
  | 'WISH_BOARD_VIEW';

/** The fields that an action of any type may have. `Stamped` in `store/actions.ts` says what they mean. */
const common = {
  type: key,
  now: optional(time),
  to: optional(uuid),
  alone: optional(oneOf(true)),
  deletedSince: optional(listOf(key, 10_000)),
};

type Table = {
  [Type in Exclude<StoreAction['type'], OnPhonesOnly>]: Type extends RetiredAction['type']
    ? Record<string, never>
    : Omit<Shapes<ActionOf<Type>>, keyof typeof common>;
};

const id = key;
const nuances = listOf(record<MyNuancesAnswer>({ choices: listOf(key), text }));
/**
 * Sent with a deletion: hashes of the texts that the record has on the phone. If it has another text by now, it isn't
 * deleted. A long note has many texts.
 */
const seen = optional(listOf(key, 10_000));
const mood = oneOf(
  'Норм',
  'На подъёме',
  'На нуле',
  'Грустно',
  'Тревожно',
  'Всё бесит',
  'Хочу нежности',
  'Хочу секса',
  'Хочу приключений',
  'Скучаю',
);
const care = oneOf('support', 'space');
const mode = oneOf('one-device', 'two-devices');
const tableMove = { id, round: number, revision: number };
const adultConsent = optional(flag);
const place = optional(number);

/**
 * Every action that phones may send, with the kind of each field. An action or a field that is new or has changed
 * its type doesn't compile until it stands here. Whether the values make sense is for the reducers to say.
 */
const table: Table = {
  // Settings, and the questionnaire
  AI_PREFERENCES: {
    person,
    preferences: aiPreferences,
    source: optional(oneOf('chat', 'moments', 'notes', 'wishes')),
  },
  MY_NUANCES_SAVE: {
    person,
    revision: key,
    answers: nuances,
    before: optional(nuances),
  },
  NOTIFICATIONS: { enabled: flag },
  REMINDER: { id, on: optional(flag) },

  // The dialogue
  MESSAGE: { message, deleted: optional(flag) },
  VOICE_SEND: { person, message },
  MESSAGE_LINK_PREVIEW: { id, person, text, preview: linkPreview },
  MESSAGE_REACT: { id, emoji: key },
  MESSAGE_PIN: { id, on: optional(flag) },
  MESSAGE_DELETE: {
    id,
    withdraws: optional(record<AnswerPlace>({ id, cardId: key, person, givenAt: optional(number) })),
    seen: optional(key),
  },
  CHAT_READ: { person, versions: optional(byKey(key, 20_000)), through: optional(number) },
  INVITE: { title, gameId: optional(key), dateId: optional(key) },
  INVITE_ACCEPT: { id },
  INVITE_COMPLETE: { id },

  // Moods
  MOOD_REQUEST: {},
  MOOD_SAVE: { person, day: key, mood, need: optional(key), care: optional(care) },
  MOOD: { mood },
  MOOD_CARE: { care },
  MOOD_NEXT: { context: key },
  MOOD_PROPOSE: { context: key, key },
  MOOD_RESPOND: { id, response: oneOf('accepted', 'alternative', 'declined') },
  MOOD_CONFIRM: { id },
  MOOD_FEEDBACK: { id, choice: oneOf('repeat', 'different') },

  // Notes, wishes and moments
  NOTE_SAVE: { note, base: optional(noteBase) },
  NOTE_DELETE: { id, seen },
  NOTE_CHECK: { id, index: number, item: optional(noteCheck), line: optional(key) },
  NOTE_LINK_PREVIEW: { id, nodeId: key, url: text, preview: linkPreview, person },
  WISH_ADD: { wish },
  WISH_SAVE: { wish, edit: optional(edit) },
  WISH_PREVIEW: { id, url: text, preview: linkPreview },
  WISH_TOGGLE: { id, on: optional(flag) },
  WISH_DELETE: { id, seen },
  WISH_CATEGORY_CREATE: { name: title },
  WISH_BOARD_ADD: { wishIds: listOf(key) },
  WISH_BOARD_PLACE: { wishId: key, x: number, y: number },
  WISH_BOARD_UPDATE: {
    wishId: key,
    patch: record<ActionOf<'WISH_BOARD_UPDATE'>['patch']>({
      x: place,
      y: place,
      scale: place,
      rotation: place,
    }),
  },
  WISH_BOARD_REMOVE: { wishId: key },
  MOMENT_SAVE: { source: momentSource, answer: optional(text), before: optional(text), photos },
  MOMENT_ANSWER: { id, answer: text, before: optional(text) },
  MOMENT_DELETE: { id, seen },
  MOMENTS_CAPTURE: { person, photos },
  MOMENT_FROM_MESSAGE: { id },
  MEMORY_ADD: { memory },
  MEMORY_SAVE: { memory },
  MEMORIES_SAVE: { memories: listOf(memory, MOST_PHOTOS) },
  MEMORY_CAPTION: { id, title },
  MEMORY_DELETE: { id },

  // The calendar, and dates for two
  EVENT_SAVE: { event, edit: optional(edit) },
  EVENT_DELETE: { id, seen },
  EVENT_PREVIEW: { id },
  CALENDAR_REMINDER: { id, enabled: flag, time: optional(key), leadMinutes: optional(number) },
  CALENDAR_REMINDERS: { enabled: flag },
  CALENDAR_TICK: {},
  DATE_SURPRISE_CREATE: {
    id,
    materialId: key,
    scheduledAt: time,
    preparation: text,
    leadMinutes: oneOf(null, 60, 120, 1440),
    remindAt: optional(time),
    timezone: key,
  },
  DATE_SESSION_START: { id, materialId: key, previousId: optional(key) },
  DATE_SESSION_FINISH: { id },

  // Activities
  SCENARIO_START: { session },
  QUESTION_SEND: { session },
  SCENARIO_PROPOSE: { id, cardId: key, person, text },
  SCENARIO_NEXT: { id, cardId: key },
  SCENARIO_ANSWER: {
    id,
    cardId: key,
    person,
    answer: text,
    proposalRevision: optional(number),
    change: optional(flag),
    givenAt: optional(number),
    first: optional(flag),
  },
  SCENARIO_SKIP: { id, cardId: key, person },
  DAILY_TASK_TICK: {},
  TASK_ENSURE: { day: key },
  TASK_COMPLETE: { day: key, gameId: optional(key), answer: optional(text) },
  ACTIVITY_START: { kind: activityKind, id, title },
  GAME_COMPLETE: { id, taskDay: optional(key), rewardOnly: optional(flag) },
  PRACTICE_COMPLETE: { id },
  ACTIVITY_FAVORITE_TOGGLE: {
    item: record<FavoriteActivity>({ kind: activityKind, id }),
    on: optional(flag),
  },
  DATE_SAVE: { id },
  SPARK_ADULT: { person, choice: oneOf('allowed', 'blocked') },
  SUGGESTION_DISMISS: { key },
  BROWSE_HINT_SEEN: { kind: oneOf('questions', 'activities') },
  TIER: { tier: key },
  RUBY_VISIT: { utcOffsetMinutes: number },

  // Games
  TABLE_GAME_START: {
    id,
    gameId: oneOf(...tableGameIds),
    mode,
    wager: optional(text),
    adultConsent,
    localConsent: optional(flag),
  },
  TABLE_GAME_JOIN: { id, accept: flag, adultConsent },
  TABLE_GAME_CLOSE: { id, discard: optional(flag) },
  TABLE_GAME_WAGER_DONE: { id },
  TABLE_GAME_REMATCH: tableMove,
  TABLE_GAME_MOVE: { ...tableMove, index: number },
  TABLE_GAME_DRAW: { ...tableMove, kind: oneOf('truth', 'dare') },
  TABLE_GAME_NEXT: { ...tableMove, answer: optional(text), skip: optional(flag) },
  TABLE_GAME_ALIAS: {
    ...tableMove,
    move: oneOf('start', 'correct', 'skip', 'timeout', 'next'),
    startedAt: optional(time),
    position: optional(number),
    elapsedMs: optional(number),
  },
  TABLE_GAME_WISH: {
    ...tableMove,
    move: oneOf(
      'draw',
      'reveal',
      'offer',
      'rate',
      'answer',
      'finish',
      'buyout',
      'purchase',
      'set-points',
      'transfer',
    ),
    question: optional(oneOf(0, 1)),
    rating: optional(oneOf(0, 2, 4)),
    skip: optional(flag),
    amount: optional(number),
    cardId: optional(key),
    target: optional(person),
    points: optional(number),
    from: optional(person),
  },
  GUESS_START: { id, collectionId: key, mode: optional(mode), adultConsent, wager: optional(text) },
  GUESS_JOIN: { id, adultConsent },
  GUESS_READY: { id, index: number },
  GUESS_CHOOSE: { id, index: number, stage: oneOf('self', 'guess'), option: number },
  GUESS_NEXT: { id, index: number },
  GUESS_CLOSE: { id },
  GUESS_WAGER_DONE: { id },
  GAME_CREATE: { game: customGame },
  ALIAS_WORDS_SAVE: { words: listOf(text), before: optional(listOf(text)) },
  LOCAL_GAME_ACTIONS: { actions: listOf(shaped) },

  // Actions of features that are gone. Older phones may still send them.
  STORY_LIKE: {},
  STORY_SAVE: {},
  POST_SUBMIT: {},
  CHECKIN: {},
  CHECKIN_FREQUENCY: {},
  PAIR_CHECKIN_OPEN: {},
  PAIR_CHECKIN_SAVE: {},
};

const shapes = new Map<unknown, (value: unknown) => unknown>(
  Object.entries(table).map(([type, fields]) => [type, record({ ...fields, ...common })]),
);

function shaped(value: unknown): StoreAction {
  if (!isRecord(value)) throw new Refusal('INVALID_REQUEST');
  const shape = shapes.get(value.type);
  if (!shape) throw new Refusal('INVALID_OPERATION');
  return shape(value) as StoreAction;
}

/** Characters of JSON: a note of a thousand pages, or a quarter of an hour of drawing without a pause. */
const LONGEST_ACTION = 2_000_000;

/** The action with the fields that its type has, each of its kind and within bounds. Anything else is refused. */
export const storeAction: Shape<StoreAction> = (value) => {
  const action = shaped(value);
  atMost(LONGEST_ACTION, JSON.stringify(action));
  return action;
};
