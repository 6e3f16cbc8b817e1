import type { SharedWishSnapshot } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { canReadEntry } from '@/domain/space/sharedRecords';

/** The wish that a message was made from, while it is there and the reader may see it. */
export function liveWish(state: PairState, { sourceId }: SharedWishSnapshot): Wish | undefined {
  return state.wishes.find((wish) => wish.id === sourceId && canReadEntry(wish, state.activePerson));
}

export function sharedWishCaption(description?: string, authorName?: string, own = false): string {
  const name = authorName?.trim();
  return description?.trim() || (name && `${name} хочет это!`) || (own ? 'Хочу это!' : 'Пара хочет это!');
}
