import { fieldsOf } from '@/domain/base/shapes';
import type { MomentSource } from '@/domain/records/moments';
import { messageOfMemory } from '@/domain/space/memories';
import { savedMomentId } from '@/domain/space/savedMomentId';
import type { PairAction, PreferenceAction, RetiredAction, RewardAction, StoreAction } from './actions';

/**
 * Which records an action touches. Two actions conflict when they have one in common: then the later one waits in the
 * outbox for the earlier, and otherwise it may go ahead of it.
 */

/** Whether one of them has to wait for the other. */
export function syncDependsOn(a: StoreAction, b: StoreAction): boolean {
  const resources = syncResources(b);
  for (const resource of syncResources(a)) if (resources.has(resource)) return true;
  return false;
}

/** These go by what the partners have said about adult content. */
const asksForConsent = new Set<string>([
  'DATE_SESSION_START',
  'DATE_SURPRISE_CREATE',
  'SPARK_ADULT',
  'SCENARIO_START',
  'QUESTION_SEND',
  'TABLE_GAME_START',
  'GUESS_START',
] satisfies StoreAction['type'][]);

/** Whoever looks for what may go next asks for each waiting action time after time. */
const known = new WeakMap<StoreAction, ReadonlySet<string>>();

export function syncResources(action: StoreAction): ReadonlySet<string> {
  const resources = known.get(action) ?? resourcesOf(action);
  known.set(action, resources);
  return resources;
}

function resourcesOf(action: StoreAction): Set<string> {
  // As a whole a batch is no action of its own, so an empty one touches nothing.
  if (action.type === 'LOCAL_GAME_ACTIONS') {
    return new Set(listOf(action.actions).flatMap((move) => [...syncResources(move as StoreAction)]));
  }
  const resources = new Set(touched(action));
  if (asksForConsent.has(action.type)) resources.add('adult-consent');
  // Of the rest, only actions of the same type wait for each other.
  return resources.size ? resources : new Set([`action:${action.type}`]);
}

type Fields = Record<string, unknown>;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The key of one record; none when the action doesn't name it. */
const key = (kind: string, id: unknown): string[] => (typeof id === 'string' && id ? [`${kind}:${id}`] : []);

const begins = <Type extends string, Start extends string>(
  type: Type,
  start: Start,
): type is Extract<Type, `${Start}${string}`> => type.startsWith(start);

/** They name no record, so only others of their type wait for them. Any other type needs a rule below. */
type Unnamed =
  | (PairAction | PreferenceAction | RewardAction | RetiredAction)['type']
  | ('CHAT_READ' | 'CALENDAR_REMINDERS' | 'CALENDAR_TICK' | 'DAILY_TASK_TICK' | 'PRACTICE_COMPLETE')
  | ('MEMORIES_SAVE' | 'ALIAS_WORDS_SAVE' | 'LOCAL_GAME_ACTIONS');
const noRecord = (_: Unnamed): string[] => [];

/** The first rule that fits the type holds. */
function touched(action: StoreAction): string[] {
  const { type } = action;
  const fields: Fields = action;
  const { id } = fields;

  if (type === 'QUESTION_DRAFT') return draft(fields.key);
  if (begins(type, 'SCENARIO_') || type === 'QUESTION_SEND') {
    const session = fieldsOf(fields.session);
    const question = /^single-question:(.*)$/s.exec(String(session.gameId))?.[1];
    return [
      ...key('session', session.id || id),
      ...key('game', session.gameId),
      ...key('question', session.sourceQuestionId),
      ...key('question', question),
      ...key('task', session.taskDay),
    ];
  }
  if (type === 'DATE_SURPRISE_CREATE')
    return [...key('date-surprise', id), ...key('game', fields.materialId)];
  if (begins(type, 'DATE_SESSION_')) return [...key('date-session', id), ...key('game', fields.materialId)];
  if (begins(type, 'TABLE_GAME_')) return [...key('table', id), ...key('game', fields.gameId)];
  if (begins(type, 'GUESS_')) return key('guess', id);
  if (begins(type, 'MOOD')) return ['mood'];
  if (begins(type, 'NOTE_')) return key('note', fieldsOf(fields.note).id || id);
  if (begins(type, 'WISH_')) return wishes(type, fields);

  if (type === 'MESSAGE' || type === 'VOICE_SEND') return message(fieldsOf(fields.message));
  if (type === 'MESSAGE_DELETE')
    return [...key('message', id), ...key('session', fieldsOf(fields.withdraws).id)];
  if (begins(type, 'MESSAGE_') || type === 'MOMENT_FROM_MESSAGE') return key('message', id);
  if (type === 'MOMENT_SAVE') return moment(fields);
  if (type === 'MOMENT_ANSWER' || type === 'MOMENT_DELETE') return key('saved-moment', id);
  if (begins(type, 'MEMORY_')) {
    const memory = fieldsOf(fields.memory);
    return [
      ...key('memory', memory.id || id),
      ...key('message', memory.sourceMessageId),
      // A photo's memory comes with its message, and can't be changed before that.
      ...key('message', typeof id === 'string' && messageOfMemory(id)),
    ];
  }
  if (type === 'MOMENTS_CAPTURE') {
    return listOf(fields.photos)
      .map((photo) => fieldsOf(photo).id)
      .flatMap((photoId) => [...key('memory', photoId), ...key('message', photoId)]);
  }

  if (begins(type, 'EVENT_') || type === 'CALENDAR_REMINDER') {
    return key('event', fieldsOf(fields.event).id || id);
  }
  if (type === 'INVITE') return [...key('game', fields.gameId), ...key('date', fields.dateId)];
  if (begins(type, 'INVITE_')) return key('message', id);
  if (begins(type, 'PAIR_CHECKIN_')) return key('checkin', id);
  if (type === 'GAME_CREATE') return key('game', fieldsOf(fields.game).id);
  if (type === 'GAME_COMPLETE') return key('game', id);
  if (type === 'ACTIVITY_START') return key(fields.kind === 'date' ? 'date' : 'game', id);
  if (type === 'ACTIVITY_FAVORITE_TOGGLE') {
    const item = fieldsOf(fields.item);
    return key(String(item.kind || 'favorite'), item.id);
  }
  if (begins(type, 'TASK_')) return key('task', fields.day);
  if (type === 'DATE_SAVE') return key('date', id);
  return noRecord(type);
}

/** Drafts are named after what they answer: a step of a session, a round of a game, or a question. */
function draft(name: unknown): string[] {
  const text = typeof name === 'string' ? name : '';
  const [kind, id] = text.split(':');
  if (text.startsWith('session:') || text.startsWith('table-game:')) {
    return key(kind === 'session' ? 'session' : 'table', id);
  }
  try {
    const question: unknown = JSON.parse(text);
    if (Array.isArray(question)) return key('question', question[0]);
  } catch {
    // Not the list that names a question.
  }
  return key('draft', text);
}

function wishes(type: string, { wish, wishId, wishIds, id }: Fields): string[] {
  const { id: ownId, category } = fieldsOf(wish);
  return [
    ...key('wish', ownId || wishId || id),
    ...listOf(wishIds).flatMap((each) => key('wish', each)),
    ...(type.startsWith('WISH_BOARD_') ? ['wish-board'] : []),
    ...(type === 'WISH_CATEGORY_CREATE' || category ? ['wish-categories'] : []),
  ];
}

const message = (sent: Fields): string[] => [
  ...key('message', sent.id),
  ...key('message', fieldsOf(sent.replyTo).id),
  ...passedOn(sent),
];

/** What a message passes on. The server copies a note or wish from the message with which it came. */
export const passedOn = ({ sharedNote, sharedWish, sourceMessageId, momentId }: Fields): string[] => [
  ...[sourceMessageId, fieldsOf(sharedNote).sourceMessageId, fieldsOf(sharedWish).sourceMessageId].flatMap(
    (id) => key('message', id),
  ),
  ...key('note', fieldsOf(sharedNote).sourceId),
  ...key('wish', fieldsOf(sharedWish).sourceId),
  ...key('memory', momentId),
  // A photo that is passed on before it was sent would otherwise become a memory twice.
  ...key('message', typeof momentId === 'string' && messageOfMemory(momentId)),
];

const momentSources = new Map<unknown, string[]>([
  ['date', ['date-session']],
  ['question', ['session']],
  ['wish', ['wish']],
  ['game', ['game', 'table', 'guess', 'session']],
]);

function moment({ source, photos }: Fields): string[] {
  const { kind, id } = fieldsOf(source);
  return [
    ...key('saved-moment', savedMomentId(fieldsOf(source) as MomentSource)),
    ...(momentSources.get(kind) ?? ['game']).flatMap((each) => key(each, id)),
    ...listOf(photos).flatMap((photo) => key('message', fieldsOf(photo).id)),
  ];
}
