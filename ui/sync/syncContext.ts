import { createContext, useContext, useSyncExternalStore } from 'react';
import type { Delivery } from '@/cloud/outbox/delivery';
import { type OutboxItem, refusals, type SyncStatus } from '@/cloud/outbox/outboxItems';
import { remembered } from '@/domain/base/remembered';
import { createWatchedState } from '@/domain/base/watchedState';
import { messageOf } from '@/domain/dialogue/messages';
import type { PairState } from '@/domain/records/pairState';
import { meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { emptyState } from '@/store/emptyState';
import { cardsOf } from '@/store/resources';

/**
 * The outbox and the server's state at one moment. Together they tell what has become of an action: `fateOf` compares
 * them.
 */
export type Sync = {
  /** The pair's state as the server last sent it, without what still waits in `items`. */
  confirmedState: PairState;
  status: SyncStatus;
  /** What the server has not confirmed yet, the oldest first. */
  items: readonly OutboxItem[];
  /**
   * Sends again what was refused.
   *
   * @param isMeant picks what the person wants to send again. If it was refused because it was for a former partner, it is
   * now for the present one
   */
  retry: (isMeant?: (action: StoreAction) => boolean) => Promise<void>;
  /** Asks the server what is new. The promise resolves once it has answered. */
  ask?: () => Promise<void>;
  /** Drops an action that was refused for good. */
  discard?: (id: string) => Promise<void>;
};

/** The pair's outbox. It changes several times with every message, so components subscribe to a part of it. */
export type SyncSource = { get(): Sync; subscribe(listener: () => void): () => void };

export const SyncContext = createContext<SyncSource>(
  createWatchedState<Sync>({
    confirmedState: emptyState,
    status: { phase: 'ready', pending: 0 },
    items: [],
    retry: async () => {},
  }),
);

/**
 * The outbox and the confirmed state, or only a `part` of them: the component is drawn again when that part has
 * changed. Let `part` return the values that you show, such as an item's `error`: items are changed in place, and a
 * component that got the whole item wouldn't notice.
 */
export function useSync(): Sync;
export function useSync<Part>(part: (sync: Sync) => Part): Part;
export function useSync<Part>(part?: (sync: Sync) => Part): Part | Sync {
  const source = useContext(SyncContext);
  const get = () => (part ? part(source.get()) : source.get());
  return useSyncExternalStore(source.subscribe, get, get);
}

/** Said of everything that waits in the outbox for a connection. */
export const sentOnceConnected = 'Отправится, когда появится связь';

/**
 * By the key of a record, how it is sent to the server. Memoized, since every message on the screen asks for its own.
 */
const deliveriesIn = remembered((items: readonly OutboxItem[]) => {
  const refusedBy = refusals(items);
  const sent = new Map<string, Delivery>();
  for (const item of items) {
    const delivery = { action: item.action, error: refusedBy.get(item)?.error };
    for (const record of broughtBy(item.action)) sent.set(record, delivery);
  }
  return sent;
});

/**
 * The records that an action writes, and the messages that come into the dialogue with them: an answer for the partner,
 * a photo of a moment, the card of a new wish.
 */
function broughtBy(action: StoreAction): string[] {
  const { writes, photos } = meaningOf(action);
  const pictures = photos?.(action) ?? [];
  return [
    writes?.(action) ?? [],
    pictures.map((photo) => placesOfPhoto(photo).inDialogue),
    cardsOf(action),
  ].flat();
}

/**
 * The action that brings the message to the server, with the `error` because of which it can't be sent: its own, or that
 * of an earlier action without which it can't go. Undefined once the server has the message.
 */
export function deliveryOf({ items, confirmedState }: Sync, messageId: string): Delivery | undefined {
  const delivery = deliveriesIn(items).get(`message:${messageId}`);
  return delivery && !messageOf(confirmedState, messageId) ? delivery : undefined;
}
