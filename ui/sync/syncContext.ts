import { createContext, useContext, useSyncExternalStore } from 'react';
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { remembered } from '@/domain/base/remembered';
import { createWatchedState } from '@/domain/base/watchedState';
import { messageOf } from '@/domain/dialogue/messages';
import type { PairState } from '@/domain/records/pairState';
import { meaningOf, placesOfPhoto } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { emptyState } from '@/store/emptyState';
import { cardsOf } from '@/store/resources';

/**
 * What has become of all that was done, at one moment. Whatever is in neither the outbox nor the confirmed state has been
 * answered with something else. The state that `useApp` gives reaches a screen later.
 */
export type Sync = {
  /** What the server has, by all that this phone has heard. */
  confirmedState: PairState;
  status: SyncStatus;
  /** What the server has not confirmed yet, the oldest first. */
  items: readonly OutboxItem[];
  /** Sends again what was refused. */
  retry: () => Promise<void>;
  /** Asks the server what is new, and ends once it has answered. */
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
 * How the outbox is doing, or only `part` of that: the component is drawn again when the part has changed. The items
 * are changed in place, so take what you show out of them.
 */
export function useSync(): Sync;
export function useSync<Part>(part: (sync: Sync) => Part): Part;
export function useSync<Part>(part?: (sync: Sync) => Part): Part | Sync {
  const source = useContext(SyncContext);
  const get = () => (part ? part(source.get()) : source.get());
  return useSyncExternalStore(source.subscribe, get, get);
}

/** For what waits in the outbox while there is no connection. */
export const sentOnceConnected = 'Отправится, когда появится связь';

/** Memoized: every message on the screen asks, and a long evening without a connection leaves many items. */
const messagesIn = remembered((items: readonly OutboxItem[]) => {
  const sent = new Map<string, OutboxItem>();
  for (const item of items) for (const record of broughtBy(item.action)) sent.set(record, item);
  return sent;
});

/** Also what comes into the dialogue with something else: an answer for the partner, a photo of a moment, the card of a new wish. */
function broughtBy(action: StoreAction): string[] {
  const { writes, photos } = meaningOf(action);
  const pictures = photos?.(action) ?? [];
  return [
    writes?.(action) ?? [],
    pictures.map((photo) => placesOfPhoto(photo).inDialogue),
    cardsOf(action),
  ].flat();
}

/** What brings the message to the server, or nothing once it has arrived. */
export function deliveryOf({ items, confirmedState }: Sync, messageId: string): OutboxItem | undefined {
  const item = messagesIn(items).get(`message:${messageId}`);
  return item && !messageOf(confirmedState, messageId) ? item : undefined;
}
