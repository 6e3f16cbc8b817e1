import { type Edit, joinedEdit } from '@/domain/base/edits';
import { type Meaning, meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { hidesEntry } from '@/store/privateEntries';
import { type Delivery, goesToDialogue, madeBy, recordsOf } from './delivery';
import { isHopeless, type OutboxItem, refusals } from './outboxItems';

/**
 * Finds out which waiting items needn't be sent as they are, since the person has done something later:
 *
 * - A record that was refused and then corrected is sent only in its new version.
 * - What was deleted before it was sent isn't sent at all.
 * - An answer that was reworded before it was sent is sent only in its last wording. Otherwise the partner could read
 *   the first one.
 *
 * `store/actionMeanings.ts` says what each action writes, deletes and needs.
 *
 * @param isSettled whether another window is done with an item. Such an item isn't sent any more. It stays in the queue
 * only to be shown until the server's state contains it
 * @returns `left`: the queue as it goes on. `outdated`: the items that have left it or changed, as they were before.
 * Nothing when all stays as it is
 */
export function settleSuperseded(
  items: readonly OutboxItem[],
  isSettled: (item: OutboxItem) => boolean = () => false,
): { left: OutboxItem[]; outdated: OutboxItem[] } | undefined {
  // A quick look first: mostly there is nothing to do, and after weeks without a connection thousands of items wait.
  const mayMatter = ({ deletes, replaces }: Meaning) => deletes || replaces;
  if (!items.some(({ action, error }) => error || mayMatter(meaningOf(action)))) return undefined;

  const left: (OutboxItem | undefined)[] = [...items];
  const outdated: OutboxItem[] = [];
  // For each record, the index of the next later item that deletes it, writes it anew, or replaces it. To know these,
  // the loop goes from the last item to the first.
  const deletions = new Map<string, number>();
  const versions = new Map<string, number>();
  const replacements = new Map<string, number>();
  // Records that are sent even if the person has deleted them since, because a later item needs them (`copies`): the
  // server copies a wish, for example, into the message that shares it.
  const copied = new Set<string>();
  const refusedBy = refusals(items);

  for (let index = items.length - 1; index >= 0; index -= 1) {
    const item = items[index] as OutboxItem;
    const { action, error, tried } = item;
    for (const record of meaningOf(action).deletes?.(action) ?? []) deletions.set(record, index);
    if (isSettled(item)) continue;

    const refused = isHopeless(error);
    const made = madeBy(action);
    const deletedAt = nextOf(made, deletions);
    const isCopied = !refused && made.some((record) => copied.has(record));
    // What takes an entry back from the partner is sent though the entry is deleted since. If the server only got the
    // deletion, the partner would still read of it: the card of a note, say, or that a plan is cancelled.
    const needed =
      deletedAt >= 0 && !isCopied && (error || !hidesEntry(action))
        ? stillNeeded({ action, error: refusedBy.get(item)?.error }, deletions)
        : action;
    if (!needed) {
      outdated.push(item);
      const deletion = left[deletedAt] ?? (items[deletedAt] as OutboxItem);
      const deleting = deletionWithout(action, deletion.action);
      if (tried && !refused) {
        // The item was sent without a reply, so it may still reach the server late. Therefore the deletion is also sent
        // under the id of this item: the server takes each id only once, and then ignores the late item.
        left[index] = { ...item, error: undefined, action: deleting };
      } else {
        left[index] = undefined;
        if (deleting !== deletion.action) left[deletedAt] = { ...deletion, action: deleting };
      }
      // If `item` has reworded an answer, `deleting` names the wording before it. The earlier item
      // with that wording may still be waiting. It needn't be sent either, since the person has deleted the answer.
      for (const record of meaningOf(deleting).deletes?.(deleting) ?? []) {
        if (!deletions.has(record)) deletions.set(record, deletedAt);
      }
      continue;
    }

    // A refused item is replaced by any newer version of its record. No photo of a moment is lost by that: the person
    // saves the moment again from the same form, with all its photos. If the person has reworded an answer before it
    // was sent, the new wording replaces it, so that the partner never reads the old one. No other item is replaced.
    const newerAt = refused ? nextOf(made, versions) : tried ? -1 : nextOf(made, replacements);
    const newer = left[newerAt];
    let kept = item;
    if (needed !== action) kept = { ...item, error: undefined, action: needed };
    else if (newer) {
      left[newerAt] = undefined;
      // The newer version takes the place of the older one in the queue. Otherwise a new wish, for example, would reach
      // the server after the action that marks it as fulfilled.
      const insteadOf = [...withReplaced(item), ...(newer.insteadOf ?? [])];
      kept = { ...newer, place: item.place, insteadOf, action: asOneChange(action, newer.action) };
    }
    if (kept !== item) outdated.push(item);
    left[index] = kept;

    const { action: sent } = kept;
    const meaning = meaningOf(sent);
    const written = meaning.writes?.(sent);
    const replaced = meaning.replaces?.(sent);
    if (written) versions.set(written, index);
    for (const photo of meaning.photos?.(sent) ?? []) versions.set(placesOfPhoto(photo).inDialogue, index);
    if (replaced) replacements.set(replaced, index);
    for (const record of meaning.copies?.(sent) ?? []) copied.add(record);
  }
  if (!outdated.length) return undefined;
  const staying = left.filter((item) => item !== undefined);
  // The refused beginning of a question shows nowhere itself, so it goes along with the last answer to it.
  const idle = outdated.flatMap((item) => refusedBy.get(item) ?? []).filter((item) => !isSeen(item, staying));
  outdated.push(...staying.filter((item) => idle.includes(item)));
  return { left: staying.filter((item) => !idle.includes(item)), outdated };
}

/** Whether the person sees that this item was refused: it shows as a record itself, or something that needs it does. */
export function isSeen(refused: OutboxItem, items: readonly OutboxItem[]): boolean {
  const refusedBy = refusals(items);
  return items.some((item) => refusedBy.get(item) === refused && hasOwnPlace(item.action));
}

/** The place in the queue of the next item that deletes or changes one of these records, as `indexes` has it, or -1. */
const nextOf = (records: string[], indexes: ReadonlyMap<string, number>) =>
  records.map((record) => indexes.get(record)).find((index) => index !== undefined) ?? -1;

/** The item's own id, and those of the earlier versions in whose place it is sent. */
export const withReplaced = ({ insteadOf = [], id }: OutboxItem) => [...insteadOf, id];

/** Whether the action shows as a record on a screen, such as a note, which the person can correct or delete there. */
function hasOwnPlace(action: StoreAction): boolean {
  const { writes, photos } = meaningOf(action);
  return Boolean(writes || photos);
}

/**
 * The action without the photos that were deleted since, or the same one when all of it still has to be sent. Nothing
 * when the record that it brings was deleted, and no photo is left.
 */
function stillNeeded(item: Delivery, deletions: ReadonlyMap<string, unknown>): StoreAction | undefined {
  const { action, error } = item;
  const records = recordsOf(action);
  const isDeleted = records.some((record) => deletions.has(record));
  const brought = meaningOf(action).photos?.(action) ?? [];
  // A photo stands in the dialogue and in the moments. Deleted in the dialogue, it still goes to the moments, unless it
  // was refused for good. Deleted in the moments, it still goes to the dialogue only if `goesToDialogue` says so.
  const staying = brought.filter((photo) => {
    const { inMoments, inDialogue } = placesOfPhoto(photo);
    const isInDialogue = !deletions.has(inDialogue);
    if (isDeleted || deletions.has(inMoments)) return isInDialogue && goesToDialogue(item);
    return isInDialogue || !isHopeless(error);
  });
  if (!staying.length && (isDeleted || !records.length)) return undefined;
  return staying.length < brought.length ? ({ ...action, photos: staying } as StoreAction) : action;
}

/**
 * How actions describe the version that they change: by its content (`base`, `before`), by the time of the earlier
 * answer (`givenAt`, if `change` is set), or by the earlier texts of the changed fields (`edit`).
 */
type Begun = { base?: unknown; before?: unknown; change?: unknown; givenAt?: number; edit?: Edit };

/**
 * The action that saves the newer version of a record when the earlier version is never sent. It takes from the earlier
 * action what the record was before the change (`Begun`), since that is what the server has.
 */
function asOneChange(earlier: StoreAction, newer: StoreAction): StoreAction {
  const { base, before, change, givenAt, edit } = earlier as Begun;
  const joined = joinedEdit(edit, (newer as Begun).edit);
  return { ...newer, base, before, change, givenAt, edit: joined } as StoreAction;
}

/**
 * The deletion to send if the server never gets `earlier`. When `earlier` rewords the deleted answer, the server still
 * has the old wording. So the deletion gets the `givenAt` of `earlier`: the time at which the old wording was given.
 */
function deletionWithout(earlier: StoreAction, deletion: StoreAction): StoreAction {
  const givenAt = earlier.type === 'SCENARIO_ANSWER' && earlier.givenAt;
  if (!givenAt || deletion.type !== 'MESSAGE_DELETE' || !deletion.withdraws) return deletion;
  return { ...deletion, withdraws: { ...deletion.withdraws, givenAt } };
}
