import { type Edit, joinedEdit } from '@/domain/base/edits';
import { type Meaning, meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import { isHopeless, type OutboxItem } from './outboxItems';

/**
 * What the person has done since may settle what hasn't arrived: a corrected version takes the place of the refused one,
 * and what was deleted before anybody has heard of it isn't sent. The same goes for an answer that was changed: otherwise
 * it could open as it was. What an action writes, deletes and needs stands in `store/actionMeanings.ts`.
 *
 * @param isSettled whether an item only shows until the server's state says the same
 * @returns the queue as it goes on, and the items as they were that have left it or changed; nothing when all stays as it is
 */
export function settleSuperseded(
  items: readonly OutboxItem[],
  isSettled: (item: OutboxItem) => boolean = () => false,
): { left: OutboxItem[]; outdated: OutboxItem[] } | undefined {
  // Mostly there is nothing, and after weeks without a connection thousands are waiting.
  const mayMatter = ({ deletes, changes }: Meaning) => deletes || changes;
  if (!items.some(({ action, error }) => error || mayMatter(meaningOf(action)))) return undefined;

  const left: (OutboxItem | undefined)[] = [...items];
  const outdated: OutboxItem[] = [];
  // By record, the index of the next item that deletes it, writes it anew, or changes it. So the loop begins at the end.
  const deletions = new Map<string, number>();
  const versions = new Map<string, number>();
  const changes = new Map<string, number>();
  const copied = new Set<string>();

  for (let index = items.length - 1; index >= 0; index -= 1) {
    const item = items[index] as OutboxItem;
    const { action, error, tried } = item;
    for (const record of meaningOf(action).deletes?.(action) ?? []) deletions.set(record, index);
    if (isSettled(item)) continue;

    const refused = isHopeless(error);
    const mayArrive = tried && !refused;
    const made = madeBy(action);
    const deletedAt = nextOf(made, deletions);
    const isNeeded = !refused && made.some((record) => copied.has(record));
    const rest = deletedAt >= 0 && !isNeeded ? leftOf(item, deletions) : action;
    const newerAt = refused ? nextOf(made, versions) : tried ? -1 : nextOf(made, changes);
    const newer = left[newerAt];

    if (rest !== action) {
      outdated.push(item);
      const deletion = left[deletedAt] ?? (items[deletedAt] as OutboxItem);
      const going = rest ?? deletionWithout(action, deletion.action);
      // It may still be on its way. The server takes each id once, so its deletion goes under this one as well.
      const isUsed = rest || mayArrive;
      left[index] = isUsed ? { ...item, error: undefined, action: going } : undefined;
      if (!isUsed && going !== deletion.action) left[deletedAt] = { ...deletion, action: going };
      for (const record of meaningOf(going).deletes?.(going) ?? []) {
        if (!deletions.has(record)) deletions.set(record, deletedAt);
      }
    } else if (newer) {
      outdated.push(item);
      left[newerAt] = undefined;
      // In its old place: what was done to the record in between still comes after it.
      const insteadOf = [...withReplaced(item), ...(newer.insteadOf ?? [])];
      left[index] = { ...newer, place: item.place, insteadOf, action: goingOnFrom(action, newer.action) };
    }

    const stays = rest && left[index]?.action;
    if (!stays) continue;
    const meaning = meaningOf(stays);
    const written = meaning.writes?.(stays);
    const changed = meaning.changes?.(stays);
    if (written) versions.set(written, index);
    for (const photo of meaning.photos?.(stays) ?? []) versions.set(placesOfPhoto(photo).inDialogue, index);
    if (changed) changes.set(changed, index);
    for (const record of meaning.copies?.(stays) ?? []) copied.add(record);
  }
  return outdated.length ? { left: left.filter((item) => item !== undefined), outdated } : undefined;
}

const nextOf = (records: string[], indexes: ReadonlyMap<string, number>) =>
  records.map((record) => indexes.get(record)).find((index) => index !== undefined) ?? -1;

/** The ids of all whose place an item has taken, and its own. */
export const withReplaced = ({ insteadOf = [], id }: OutboxItem) => [...insteadOf, id];

/** Whether it shows somewhere as a record, where a refusal is told and can be mended. */
export function hasOwnPlace(action: StoreAction): boolean {
  const { writes, photos } = meaningOf(action);
  return Boolean(writes || photos);
}

function madeBy(action: StoreAction): string[] {
  const photos = meaningOf(action).photos?.(action) ?? [];
  return [...recordsOf(action), ...photos.map(placesOfPhoto).flatMap(Object.values<string>)];
}

/** But for its photos, which stand in two places. */
function recordsOf(action: StoreAction): string[] {
  const { writes, calls } = meaningOf(action);
  return [writes?.(action) ?? [], calls?.(action) ?? []].flat();
}

/**
 * A photo stands in the dialogue and in the moments. Deleted in the moments before it was sent, it still goes to the dialogue if
 * that is where the person has sent it. One of a moment goes nowhere, nor does one that was refused.
 */
export const goesToDialogue = ({ action, error }: Pick<OutboxItem, 'action' | 'error'>): boolean =>
  action.type === 'MESSAGE' && !isHopeless(error);

/** What still has to be sent of an action; the same one when nothing that it makes is over. */
function leftOf(item: OutboxItem, deletions: ReadonlyMap<string, unknown>): StoreAction | undefined {
  const { action, error } = item;
  const records = recordsOf(action);
  const isOver = records.some((record) => deletions.has(record));
  const brought = meaningOf(action).photos?.(action) ?? [];
  const staying = brought.filter((photo) => {
    const { inMoments, inDialogue } = placesOfPhoto(photo);
    const isInDialogue = !deletions.has(inDialogue);
    if (isOver || deletions.has(inMoments)) return isInDialogue && goesToDialogue(item);
    return isInDialogue || !isHopeless(error);
  });
  if (!staying.length && (isOver || !records.length)) return undefined;
  return staying.length < brought.length ? ({ ...action, photos: staying } as StoreAction) : action;
}

/**
 * The server never got the earlier one, so what was done to that is done to the version from which it started: a save is merged against
 * it, and an answer changes it.
 */
function goingOnFrom(earlier: StoreAction, newer: StoreAction): StoreAction {
  const { base, before, change, givenAt, edit } = earlier as Begun;
  const joined = joinedEdit(edit, (newer as Begun).edit);
  return { ...newer, base, before, change, givenAt, edit: joined } as StoreAction;
}

/** The same for a deletion: of an answer that was reworded, the server has the wording before that. */
function deletionWithout(earlier: StoreAction, deletion: StoreAction): StoreAction {
  const givenAt = earlier.type === 'SCENARIO_ANSWER' && earlier.givenAt;
  if (!givenAt || deletion.type !== 'MESSAGE_DELETE' || !deletion.withdraws) return deletion;
  return { ...deletion, withdraws: { ...deletion.withdraws, givenAt } };
}

type Begun = { base?: unknown; before?: unknown; change?: unknown; givenAt?: number; edit?: Edit };

/** The ids of the messages that these actions delete. */
export const messagesDeletedBy = (items: readonly OutboxItem[]): string[] =>
  items
    .flatMap(({ action }) => meaningOf(action).deletes?.(action) ?? [])
    .flatMap((record) => (record.startsWith('message:') ? record.slice('message:'.length) : []));

/**
 * An action as it is sent. A photo that stays in the moments goes with its message, also when that is the next thing to be
 * deleted: the partner would read of it and find nothing. And a note that was made private meanwhile is never shown to
 * them.
 */
export function asItStays(action: StoreAction, later: readonly OutboxItem[]): StoreAction {
  if (action.type === 'NOTE_SAVE') {
    const { note } = action;
    const hides = ({ action: next }: OutboxItem) =>
      next.type === 'NOTE_SAVE' && next.note.id === note.id && next.note.visibility === 'private';
    return later.some(hides) ? { ...action, note: { ...note, visibility: 'private' } } : action;
  }
  if (action.type !== 'MESSAGE') return action;
  const next = later.find((item) => syncDependsOn(action, item.action))?.action;
  const isDeleted = next?.type === 'MESSAGE_DELETE' && next.id === action.message.id;
  return isDeleted ? { ...action, deleted: true } : action;
}
