import { aloneMessageId } from '@/domain/activities/adultSubjects';
import { joinedEdit } from '@/domain/base/edits';
import { persons } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { isMomentMessage, messageOfMemory } from '@/domain/space/memories';
import { savedMomentId } from '@/domain/space/savedMomentId';
import type { ActionOf, AnswerPlace, StoreAction } from '@/store/actions';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';
import { invitationId } from '@/store/dialogue/invitations';
import { syncDependsOn } from '@/store/resources';
import { isHopeless, type OutboxItem } from './outboxItems';

/**
 * What the person has done since may settle what the server refused: a corrected version takes the place of the
 * refused one, and what was deleted before it has arrived doesn't have to. The same goes for an answer that was changed
 * before it has arrived: otherwise it could open as it was.
 *
 * @param neverSent whether the server can't have heard of an item
 * @param isOver whether an item only shows until the server's state says the same
 * @returns the queue as it goes on, and what has left it; nothing when all stays as it is
 */
export function settleSuperseded(
  items: readonly OutboxItem[],
  neverSent: (item: OutboxItem) => boolean,
  isOver: (item: OutboxItem) => boolean = () => false,
): { left: OutboxItem[]; gone: OutboxItem[] } | undefined {
  const left = [...items];
  const gone: OutboxItem[] = [];
  /** The records that a later item deletes, and those that one copies from. So the loop begins at the end. */
  const deleted = new Set<string>();
  const copied = new Set<string>();
  for (let place = left.length - 1; place >= 0; place -= 1) {
    const item = left[place] as OutboxItem;
    for (const record of deletions(item.action)) deleted.add(record);
    if (isOver(item)) continue;
    const refused = isHopeless(item.error);
    const mayArrive = !refused && !neverSent(item);
    // Its deletion means this very answer: were that not there, it could take back another phone's.
    const goesAgain =
      mayArrive && item.action.type === 'SCENARIO_ANSWER' && !deleted.has(messageAlone(item.action));
    const isNeeded = () => goesAgain || written(item.action).some((record) => copied.has(record));
    const mayGo = deleted.size > 0 && (refused || !isNeeded());
    const rest = mayGo ? leftOf(item.action, deleted, refused) : item.action;
    if (rest !== item.action) {
      gone.push(item);
      const { error: _refusal, ...going } = item;
      left.splice(place, 1, ...(rest ? [{ ...going, action: rest }] : []));
      if (!rest && mayArrive) deleteTwice(left, place, going);
      if (item.action.type === 'SCENARIO_ANSWER') {
        takeBackEarlier(left, place, item.action);
        const { person, givenAt } = item.action;
        if (givenAt) deleted.add(answerAt(person, givenAt));
      }
    }
    if (rest) for (const record of copiedBy(rest)) copied.add(record);
    if (rest !== item.action) continue;
    const isUnheard = item.action.type === 'SCENARIO_ANSWER' && neverSent(item);
    const [record] = refused || isUnheard ? written(item.action) : [];
    const replaces = (later: OutboxItem) =>
      (refused || isChangeOf(item.action, later.action)) &&
      !isOver(later) &&
      written(later.action)[0] === record;
    const newer = record && left.slice(place + 1).find(replaces);
    if (!newer) continue;
    gone.push(item);
    left.splice(left.indexOf(newer), 1);
    // In its old place: what was done to the record in between still comes after it.
    left[place] = {
      ...newer,
      place: item.place,
      insteadOf: [...withReplaced(item), ...(newer.insteadOf ?? [])],
      action: goingOnFrom(item.action, newer.action),
    };
  }
  return gone.length ? { left, gone } : undefined;
}

/**
 * What was tried may still be on its way, and would stand there for good if it arrived after its deletion. So the deletion goes
 * under its id first, which the server takes once, and then under its own.
 */
function deleteTwice(left: OutboxItem[], after: number, item: OutboxItem): void {
  const { action } = item;
  const putBack = action.type === 'MOMENT_FROM_MESSAGE' ? photo(action.id) : [];
  const index = deletionOf(left, after, [...written(action), ...invitations(action), ...putBack]);
  const deletion = left[index];
  if (!deletion) return;
  left.splice(index, 0, { ...item, action: deletion.action, place: (deletion.place ?? 0) - 0.5 });
}

/** Where the first item stands that deletes one of these records. */
const deletionOf = (items: readonly OutboxItem[], after: number, records: readonly string[]) =>
  items.findIndex(
    ({ action }, place) => place >= after && deletions(action).some((record) => records.includes(record)),
  );

/** The ids of all whose place an item has taken, and its own. */
export const withReplaced = ({ insteadOf = [], id }: OutboxItem) => [...insteadOf, id];

/** Another phone's answer may show beside this one, and be reworded meanwhile. Older versions don't say which they mean. */
const isChangeOf = ({ now }: StoreAction, later: StoreAction) =>
  later.type === 'SCENARIO_ANSWER' && later.change && (later.givenAt ?? now) === now;

/**
 * Another phone may have answered there, and whoever has deleted this answer hasn't heard of that one. So the deletion takes back
 * only what this answer was to change. The card itself goes: it may have stood there before, as an invitation.
 */
function takeBackEarlier(left: OutboxItem[], after: number, answer: ActionOf<'SCENARIO_ANSWER'>): void {
  const index = deletionOf(left, after, written(answer));
  const item = left[index];
  if (item?.action.type !== 'MESSAGE_DELETE' || !item.action.withdraws) return;
  const { withdraws } = item.action;
  const givenAt = answer.change ? (answer.givenAt ?? withdraws.givenAt) : 0;
  left[index] = { ...item, action: { ...item.action, withdraws: { ...withdraws, givenAt } } };
}

/**
 * An action as it is sent. A photo that stays in the moments goes with its message, also when that is the next thing to be
 * deleted: the partner would read of it and find nothing. And a new note that was made private meanwhile is never shown to
 * them.
 */
export function asItStays(action: StoreAction, later: readonly OutboxItem[]): StoreAction {
  if (action.type === 'NOTE_SAVE' && !action.base) {
    const { note } = action;
    const hides = ({ action: next }: OutboxItem) =>
      next.type === 'NOTE_SAVE' && next.note.id === note.id && next.note.visibility === 'private';
    return later.some(hides) ? { ...action, note: { ...note, visibility: 'private' } } : action;
  }
  if (action.type !== 'MESSAGE') return action;
  const next = later.find((item) => syncDependsOn(item.action, action))?.action;
  const isDeleted = next?.type === 'MESSAGE_DELETE' && next.id === action.message.id;
  return isDeleted ? { ...action, deleted: true } : action;
}

type Capture = Pick<ActionOf<'MOMENTS_CAPTURE' | 'MOMENT_SAVE'>, 'photos'>;

/** The records that an action writes as a whole. */
function written(action: StoreAction): string[] {
  switch (action.type) {
    case 'MESSAGE':
      return [`message:${action.message?.id}`, `photo:${action.message?.id}`];
    case 'VOICE_SEND':
      return [`message:${action.message?.id}`];
    case 'MOMENTS_CAPTURE':
      return photosOf(action);
    case 'NOTE_SAVE':
      return [`note:${action.note?.id}`];
    case 'WISH_ADD':
    case 'WISH_SAVE':
      return [`wish:${action.wish?.id}`];
    case 'MOMENT_SAVE':
      return [savedMomentId(action.source), ...photosOf(action)];
    case 'MOMENT_ANSWER':
      return [`answer:${action.id}`];
    case 'MEMORY_ADD':
    case 'MEMORY_SAVE':
      return [`memory:${action.memory?.id}`];
    case 'EVENT_SAVE':
      return [`event:${action.event?.id}`];
    case 'SCENARIO_ANSWER':
      return [answerRecord(action), answerAt(action.person, action.now), messageAlone(action)];
    default:
      return [];
  }
}

const answerRecord = ({ id, cardId, person }: AnswerPlace) => `answer:${id}:${cardId}:${person}`;

/** Another phone may have answered in the same place, and then this one shows its own answer in another. */
const answerAt = (person: Person, time: number | undefined) => `answer:${person}:${time}`;

/** What one does alone is an ordinary message to the other. */
const messageAlone = ({ id }: Pick<AnswerPlace, 'id'>) => `message:${aloneMessageId(id)}`;

const withdrawn = (answer: AnswerPlace) =>
  answer.givenAt === undefined ? answerRecord(answer) : answerAt(answer.person, answer.givenAt);

/** Whether it shows somewhere as a record, where a refusal is told and can be mended. */
export const hasOwnPlace = (action: StoreAction) => written(action).length > 0;

/** It stands in the moments and in the dialogue. */
const photo = (id: string | undefined) => [`photo:${id}`, `message:${id}`];

const photosOf = ({ photos }: Capture) => photos.flatMap(({ id }) => photo(id));

function deletions(action: StoreAction): string[] {
  switch (action.type) {
    case 'MESSAGE_DELETE':
      return [`message:${action.id}`, ...(action.withdraws ? [withdrawn(action.withdraws)] : [])];
    case 'MEMORY_DELETE':
      return [`memory:${action.id}`, `photo:${messageOfMemory(action.id)}`];
    case 'NOTE_DELETE':
      return [`note:${action.id}`];
    case 'WISH_DELETE':
      return [`wish:${action.id}`];
    case 'MOMENT_DELETE':
      return [action.id, `answer:${action.id}`];
    case 'EVENT_DELETE':
      return [`event:${action.id}`];
    default:
      return [];
  }
}

/** The message that it is all about: without that, the partner would be called and find nothing. */
function invitations(action: StoreAction): string[] {
  if (action.type === 'DATE_SURPRISE_CREATE') return [`message:${dateSurpriseKey(action.id)}`];
  if (action.type !== 'INVITE') return [];
  const { gameId, dateId, now = 0 } = action;
  return persons.map((by) => `message:${invitationId(by, gameId || dateId || '', now)}`);
}

/** What an action only refers to, and the server takes from the record: without that, it would make something else of it. */
function copiedBy(action: StoreAction): string[] {
  if (action.type === 'MOMENT_SAVE') {
    const { kind, id } = action.source;
    if (kind === 'wish') return [`wish:${id}`];
    return kind === 'question' ? [messageAlone({ id })] : [];
  }
  if (action.type === 'MOMENT_FROM_MESSAGE') return photo(action.id);
  if (action.type !== 'MESSAGE') return [];
  const { sharedNote, sharedWish, momentId } = action.message ?? {};
  return [
    ...(sharedNote ? [`note:${sharedNote.sourceId}`, `message:${sharedNote.sourceMessageId}`] : []),
    ...(sharedWish ? [`wish:${sharedWish.sourceId}`, `message:${sharedWish.sourceMessageId}`] : []),
    ...(momentId ? photo(messageOfMemory(momentId)) : []),
  ];
}

/**
 * What still has to be sent of an action; the same one when nothing that it makes is over. A photo or drawing stands in
 * the dialogue and in the moments, and each of the two deletions leaves the other one there. Only where it was refused
 * either of them settles it.
 */
function leftOf(
  action: StoreAction,
  deleted: ReadonlySet<string>,
  refused: boolean,
): StoreAction | undefined {
  const isOver = (...records: boolean[]) => (refused ? records.some(Boolean) : records.every(Boolean));
  const isDeleted = (record: string) => deleted.has(record);
  if (action.type === 'MESSAGE') {
    const { id } = action.message;
    const moment = isMomentMessage(action.message) ? [isDeleted(`photo:${id}`)] : [];
    return isOver(isDeleted(`message:${id}`), ...moment) ? undefined : action;
  }
  if (action.type === 'MOMENT_FROM_MESSAGE') return isDeleted(`photo:${action.id}`) ? undefined : action;
  if (action.type !== 'MOMENTS_CAPTURE' && action.type !== 'MOMENT_SAVE')
    return [...written(action), ...invitations(action)].some(isDeleted) ? undefined : action;

  const momentIsOver = action.type === 'MOMENT_SAVE' && isDeleted(savedMomentId(action.source));
  const photos = action.photos.filter(
    ({ id }) => !isOver(isDeleted(`message:${id}`), momentIsOver || isDeleted(`photo:${id}`)),
  );
  if (!photos.length && (momentIsOver || action.type === 'MOMENTS_CAPTURE')) return undefined;
  return photos.length < action.photos.length ? { ...action, photos } : action;
}

/** A save is merged against the version that it started from. The server never got the earlier one, so that one's counts. */
function goingOnFrom(earlier: StoreAction, newer: StoreAction): StoreAction {
  // What it changes isn't there. Another device may have answered meanwhile, and that is to stay.
  if (earlier.type === 'SCENARIO_ANSWER' && newer.type === 'SCENARIO_ANSWER')
    return { ...newer, change: earlier.change, givenAt: earlier.givenAt };
  if (earlier.type === 'NOTE_SAVE' && newer.type === 'NOTE_SAVE') return { ...newer, base: earlier.base };
  if (
    (earlier.type === 'WISH_SAVE' && newer.type === 'WISH_SAVE') ||
    (earlier.type === 'EVENT_SAVE' && newer.type === 'EVENT_SAVE')
  )
    return { ...newer, edit: joinedEdit(earlier.edit, newer.edit) };
  if (
    (earlier.type === 'MOMENT_SAVE' && newer.type === 'MOMENT_SAVE') ||
    (earlier.type === 'MOMENT_ANSWER' && newer.type === 'MOMENT_ANSWER')
  )
    return { ...newer, before: earlier.before };
  return newer;
}
