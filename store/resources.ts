import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { fieldsOf } from '@/domain/base/shapes';
import type { MomentSource } from '@/domain/records/moments';
import { messageOfMemory } from '@/domain/space/memories';
import { savedMomentId } from '@/domain/space/savedMomentId';
import type {
  ActionOf,
  PairAction,
  PreferenceAction,
  RetiredAction,
  RewardAction,
  StoreAction,
} from './actions';
import { noteCardId } from './notes/sharedNotes';
import { stepKey } from './sessions/stepEvents';
import { wishCardId } from './wishes/wishReducer';

/**
 * Which records an action touches. Two actions conflict when they have one in common: then the later one waits in the
 * outbox for the earlier.
 */

export function syncDependsOn(earlier: StoreAction, later: StoreAction): boolean {
  const resources = syncResources(later);
  return heldUpBy(earlier).some((resource) => resources.has(resource));
}

/**
 * Types of actions that depend on whether the partners allow adult content, and "SPARK_ADULT", which changes that. They
 * have to reach the server in the order in which they were done.
 */
const asksForConsent = new Set<string>([
  'DATE_SESSION_START',
  'DATE_SURPRISE_CREATE',
  'SPARK_ADULT',
  'SCENARIO_START',
  'QUESTION_SEND',
  'TABLE_GAME_START',
  'GUESS_START',
] satisfies StoreAction['type'][]);

/** Memoized, since the outbox asks for every waiting action each time it looks for the next one to send. */
const known = new WeakMap<StoreAction, ReadonlySet<string>>();

/** The names of the records that an action touches, such as "message:ID", or "mood" for what a pair has only once. */
export function syncResources(action: StoreAction): ReadonlySet<string> {
  const resources = known.get(action) ?? resourcesOf(action);
  known.set(action, resources);
  return resources;
}

function resourcesOf(action: StoreAction): Set<string> {
  // The batch itself touches nothing, only its moves do.
  if (action.type === 'LOCAL_GAME_ACTIONS') return new Set(movesIn(action).flatMap(namesIn));
  const { about, brings = [], besides = [], mentions = [] } = touched(action);
  const resources = new Set(named(about, ...brings, ...besides, ...mentions));
  if (asksForConsent.has(action.type)) resources.add('adult-consent');
  // Actions that name no record wait only for others of the same type.
  return resources.size ? resources : new Set([`action:${action.type}`]);
}

const namesIn = (action: StoreAction) => [...syncResources(action)];
const movesIn = ({ actions }: ActionOf<'LOCAL_GAME_ACTIONS'>) => listOf(actions) as StoreAction[];

/**
 * The records that an action itself makes or changes, each with an id of its own. If the server refuses the action for
 * good, it lacks them as the person has them.
 */
export function ownRecords(action: StoreAction): string[] {
  if (action.type === 'LOCAL_GAME_ACTIONS') return movesIn(action).flatMap(ownRecords);
  const { about, brings = [] } = touched(action);
  return named(about, ...brings).filter((name) => name.includes(':'));
}

/**
 * The records without which an action can't be carried out. Whatever removes a record can do without any: nothing has to
 * be there, and often it makes the room that was lacking.
 */
export function neededBy(action: StoreAction): string[] {
  if (/_(?:DELETE|CLOSE)$/.test(action.type)) return [];
  if (action.type === 'LOCAL_GAME_ACTIONS') return movesIn(action).flatMap(neededBy);
  const { about, brings = [], besides = [] } = touched(action);
  return named(about, ...brings, ...besides);
}

/** The one record that an action is about, whatever else it has to wait for. */
export const recordOf = (action: OneRecord): string | undefined => touched(action).about;
/** All actions but those that are about no record, or about several. */
export type OneRecord = Exclude<StoreAction, { type: Unnamed | 'MOMENTS_CAPTURE' | 'INVITE' }>;

type Touched = {
  about?: Key;
  /** Other records that it makes, such as the photos of a moment. */
  brings?: Key[];
  /** Other records that it needs: it has to wait for earlier changes of these as well. */
  besides?: Key[];
  /** Records that it waits for, too, but can do without, such as the message that it replies to. */
  mentions?: Key[];
};

/** The name of a record, such as "message:ID". Undefined when the action doesn't say which one. */
type Key = string | undefined;

const key = (kind: string, id: unknown): Key => (typeof id === 'string' && id ? `${kind}:${id}` : undefined);

const named = (...keys: Key[]): string[] => keys.filter((each) => each !== undefined);

type Fields = Record<string, unknown>;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const begins = <Start extends string>(
  action: StoreAction,
  start: Start,
): action is Extract<StoreAction, { type: `${Start}${string}` }> => action.type.startsWith(start);

/**
 * Types of actions for which `touched` needs no rule: such an action waits only for earlier ones of the same type.
 * "LOCAL_GAME_ACTIONS" is here since `resourcesOf` looks at the moves in it instead.
 */
type Unnamed =
  | (PairAction | PreferenceAction | RewardAction | RetiredAction)['type']
  | ('CHAT_READ' | 'CALENDAR_REMINDERS' | 'CALENDAR_TICK' | 'DAILY_TASK_TICK' | 'PRACTICE_COMPLETE')
  | ('MEMORIES_SAVE' | 'ALIAS_WORDS_SAVE' | 'LOCAL_GAME_ACTIONS');

/**
 * Stands for all photos among the moments. Some are deleted and put back by actions that don't name them: a deleted
 * moment takes its photos along, and a forwarded copy brings back the original.
 */
const PHOTOS_OF_MOMENTS = 'moment-photos';

/** The records that an action touches. The first `if` that fits its type decides. */
function touched(action: StoreAction): Touched {
  if (action.type === 'QUESTION_DRAFT') return { about: draft(action.key) };
  if (begins(action, 'SCENARIO_') || action.type === 'QUESTION_SEND') {
    return 'session' in action ? session(fieldsOf(action.session)) : { about: key('session', action.id) };
  }
  if (action.type === 'DATE_SURPRISE_CREATE') {
    return { about: key('date-surprise', action.id), besides: [key('game', action.materialId)] };
  }
  if (begins(action, 'DATE_SESSION_')) {
    const material = 'materialId' in action ? action.materialId : undefined;
    return { about: key('date-session', action.id), besides: [key('game', material)] };
  }
  if (begins(action, 'TABLE_GAME_')) {
    const game = 'gameId' in action ? action.gameId : undefined;
    return { about: key('table', action.id), besides: [key('game', game)] };
  }
  if (begins(action, 'GUESS_')) return { about: key('guess', action.id) };
  if (begins(action, 'MOOD')) return { about: 'mood' };
  if (begins(action, 'NOTE_')) {
    return { about: key('note', 'note' in action ? fieldsOf(action.note).id : action.id) };
  }
  if (begins(action, 'WISH_BOARD_')) return { about: 'wish-board', besides: wishesOnBoard(action) };
  if (action.type === 'WISH_CATEGORY_CREATE') return { about: 'wish-categories' };
  if (begins(action, 'WISH_')) {
    const wish = 'wish' in action ? fieldsOf(action.wish) : action;
    const isFiled = 'category' in wish && wish.category;
    return { about: key('wish', wish.id), besides: isFiled ? ['wish-categories'] : [] };
  }

  if (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') {
    const sent = fieldsOf(action.message);
    const answered = key('message', fieldsOf(sent.replyTo).id);
    return { about: key('message', sent.id), besides: passedOn(sent), mentions: [answered] };
  }
  if (action.type === 'MESSAGE_DELETE') {
    return { about: key('message', action.id), besides: [key('session', fieldsOf(action.withdraws).id)] };
  }
  if (begins(action, 'MESSAGE_')) return { about: key('message', action.id) };
  if (action.type === 'MOMENT_FROM_MESSAGE') {
    return { about: key('message', action.id), besides: [PHOTOS_OF_MOMENTS] };
  }
  if (action.type === 'MOMENT_SAVE') {
    const id = savedMomentId(fieldsOf(action.source) as MomentSource);
    const photos = listOf(action.photos).map((photo) => key('message', fieldsOf(photo).id));
    return { about: key('saved-moment', id), brings: photos, besides: recordsOfMoment(action) };
  }
  if (action.type === 'MOMENT_ANSWER') return { about: key('saved-moment', action.id) };
  if (action.type === 'MOMENT_DELETE') {
    return { about: key('saved-moment', action.id), besides: [PHOTOS_OF_MOMENTS] };
  }
  if (begins(action, 'MEMORY_')) {
    if ('memory' in action) {
      const { id, sourceMessageId } = fieldsOf(action.memory);
      return { about: key('memory', id), besides: [key('message', sourceMessageId)] };
    }
    // If the memory is made from a photo in the dialogue, the message with that photo has to reach the server first.
    return { about: key('memory', action.id), besides: [messageBehind(action.id), PHOTOS_OF_MOMENTS] };
  }
  if (action.type === 'MOMENTS_CAPTURE') {
    const ids = listOf(action.photos).map((photo) => fieldsOf(photo).id);
    return { brings: ids.flatMap((id) => [key('memory', id), key('message', id)]) };
  }

  if (begins(action, 'EVENT_') || action.type === 'CALENDAR_REMINDER') {
    return { about: key('event', 'event' in action ? fieldsOf(action.event).id : action.id) };
  }
  if (action.type === 'INVITE') {
    return { besides: [key('game', action.gameId), key('date', action.dateId)] };
  }
  if (begins(action, 'INVITE_')) return { about: key('message', action.id) };
  if (action.type === 'GAME_CREATE') return { about: key('game', fieldsOf(action.game).id) };
  if (action.type === 'GAME_COMPLETE') return { about: key('game', action.id) };
  if (action.type === 'ACTIVITY_START') {
    return { about: key(action.kind === 'date' ? 'date' : 'game', action.id) };
  }
  if (action.type === 'ACTIVITY_FAVORITE_TOGGLE') {
    const { kind, id } = fieldsOf(action.item);
    return { about: key(String(kind || 'favorite'), id) };
  }
  if (begins(action, 'TASK_')) return { about: key('task', action.day) };
  if (action.type === 'DATE_SAVE') return { about: key('date', action.id) };
  if (action.type.startsWith('PAIR_CHECKIN_')) return { about: key('checkin', (action as Fields).id) };
  // If a new type of action is about a record, it needs a rule above.
  action.type satisfies Unnamed;
  return {};
}

function session({ id, gameId, sourceQuestionId, taskDay }: Fields): Touched {
  const question = /^single-question:(.*)$/s.exec(String(gameId))?.[1];
  return {
    about: key('session', id),
    besides: [
      key('game', gameId),
      key('question', sourceQuestionId),
      key('question', question),
      key('task', taskDay),
    ],
  };
}

/** Drafts are named after what they answer: a step of a session, a round of a game, or a question. */
function draft(name: unknown): Key {
  const text = typeof name === 'string' ? name : '';
  const [kind, id] = text.split(':');
  if (text.startsWith('session:') || text.startsWith('table-game:')) {
    return key(kind === 'session' ? 'session' : 'table', id);
  }
  try {
    const question: unknown = JSON.parse(text);
    if (Array.isArray(question)) return key('question', question[0]);
  } catch {
    // Only drafts for a question have a name in JSON. Any other name is used as it is.
  }
  return key('draft', text);
}

const wishesOnBoard = ({ wishId, wishIds }: Fields): Key[] =>
  [wishId, ...listOf(wishIds)].map((id) => key('wish', id));

const messageBehind = (memoryId: unknown): Key =>
  key('message', typeof memoryId === 'string' && messageOfMemory(memoryId));

/**
 * The records that a message shows, such as a note, and the earlier messages that it forwards. They have to reach the
 * server before the message, since the server copies their content into it.
 */
export const passedOn = ({ sharedNote, sharedWish, sourceMessageId, momentId }: Fields): string[] =>
  named(
    key('message', sourceMessageId),
    key('message', fieldsOf(sharedNote).sourceMessageId),
    key('message', fieldsOf(sharedWish).sourceMessageId),
    key('note', fieldsOf(sharedNote).sourceId),
    key('wish', fieldsOf(sharedWish).sourceId),
    key('memory', momentId),
    // If this memory was made from a photo in the dialogue, the message with the photo has to reach the server first.
    messageBehind(momentId),
  );

/** By the kind of a moment's source, the kinds of records that its id may belong to. */
const momentSources = new Map<unknown, string[]>([
  ['date', ['date-session']],
  ['question', ['session']],
  ['wish', ['wish']],
  ['game', ['game', 'table', 'guess', 'session']],
]);

/**
 * The records that this action touches, and the cards that it brings into the dialogue. A later action on one of them,
 * such as the deletion of a new note's card, waits until this action has reached the server.
 */
export const heldUpBy = (action: StoreAction): string[] => [...syncResources(action), ...cardsOf(action)];

/** The messages that an action itself brings into the dialogue, such as the card of a new note. */
export function cardsOf(action: StoreAction): string[] {
  // An answer shows on the card of its step or, in a "one-way" activity, as an ordinary message. The action doesn't
  // tell which kind of activity it is, so both ids are given.
  if (action.type === 'SCENARIO_ANSWER') {
    return [stepKey(action.id, action.cardId), aloneMessageId(action.id)].map((id) => `message:${id}`);
  }
  if (action.type === 'NOTE_SAVE') return [`message:${noteCardId(`${fieldsOf(action.note).id}`)}`];
  const isWish = action.type === 'WISH_SAVE' || action.type === 'WISH_ADD';
  return isWish ? [`message:${wishCardId(`${fieldsOf(action.wish).id}`)}`] : [];
}

/** The records that a saved moment tells of, such as the answered question. */
export function recordsOfMoment({ source }: ActionOf<'MOMENT_SAVE'>): string[] {
  const { kind, id } = fieldsOf(source);
  return named(...(momentSources.get(kind) ?? ['game']).map((each) => key(each, id)));
}
