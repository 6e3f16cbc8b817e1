/*
 * Rebuilds wishes from stored data that may have any shape. Each known field is checked by itself,
 * so a broken one costs only that field, while a wish without an id or title is dropped whole.
 * Saving a wish runs through the same reading.
 */
import { fields, isFiniteNumber, isFlag, isPerson, isText, oneOf } from '@/domain/base/shapes';
import type { Wish } from '@/domain/records/wishes';
import { normalizeSharedWish } from '@/domain/space/wishes';
import { isLinkPreview } from '@/store/dialogue/storedMessages';
import { restoreRecords, soundFields } from '@/store/restoreRecords';

export function restoreWishes(stored: unknown): Wish[] {
  return restoreRecords(stored, restoreWish).map(normalizeSharedWish);
}

/** Reads a wish from any version of the application, and adds missing fields. Undefined if it has no id or title. */
export function restoreWish(value: unknown): Wish | undefined {
  const { id, title, ...more } = soundFields<Wish>(value, {
    id: isText,
    title: isText,
    subtitle: isText,
    description: isText,
    category: isText,
    imageKey: isText,
    imageUri: isText,
    imageCrop: fields({
      scale: isFiniteNumber,
      x: isFiniteNumber,
      y: isFiniteNumber,
      aspectRatio: isFiniteNumber,
    }),
    link: isText,
    linkPreview: isLinkPreview,
    done: isFlag,
    visibility: oneOf('shared', 'private'),
    owner: isPerson,
    author: isPerson,
    sharedOnce: isFlag,
    createdAt: isFiniteNumber,
    updatedAt: isFiniteNumber,
    firstSharedAt: isFiniteNumber,
    firstSharedDay: isText,
  });
  // An empty title passes here, since only a missing one counts as broken; saving checks for blank
  // titles itself.
  if (!id || title === undefined) return undefined;
  // The defaults come first, so that stored values override them.
  return { id, title, subtitle: '', category: '', done: false, ...more };
}
