import { meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { cardsOf } from '@/store/resources';
import { isHopeless, type OutboxItem, refusals } from './outboxItems';

/** What waiting actions are going to bring to the partner, and what has never left this device. */

/** An action on its way, and why it can't be sent. */
export type Delivery = Pick<OutboxItem, 'action' | 'error'>;

/** All records that an action creates or saves, those of its photos included. */
export function madeBy(action: StoreAction): string[] {
  const photos = meaningOf(action).photos?.(action) ?? [];
  return [...recordsOf(action), ...photos.map(placesOfPhoto).flatMap(Object.values<string>)];
}

/** The records that an action creates or saves, without those of its photos. */
export function recordsOf(action: StoreAction): string[] {
  const { writes, calls } = meaningOf(action);
  return [writes?.(action) ?? [], calls?.(action) ?? []].flat();
}

/**
 * Whether a waiting photo still goes to the dialogue when the person has deleted it in the moments. It does if they
 * have sent it as a message, and it wasn't refused for good.
 */
export const goesToDialogue = ({ action, error }: Delivery): boolean =>
  action.type === 'MESSAGE' && !isHopeless(error);

/**
 * Whether the partner surely doesn't have what this action deletes, nor will ever get it: all that was to bring it still
 * waits here, and was never sent, or was refused for good.
 *
 * @param items the outbox at the moment of the deletion. Later it lacks what needn't be sent any more
 */
export function hasNeverLeft(deletion: StoreAction, items: readonly OutboxItem[]): boolean {
  const deleted = meaningOf(deletion).deletes?.(deletion) ?? [];
  const refusedBy = refusals(items);
  const bringing = items.filter(({ action }) =>
    [...madeBy(action), ...cardsOf(action)].some((record) => deleted.includes(record)),
  );
  return (
    bringing.length > 0 && bringing.every((item) => !item.tried || isHopeless(refusedBy.get(item)?.error))
  );
}
