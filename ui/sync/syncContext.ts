import { createContext, useContext } from 'react';
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';

export type Sync = {
  status: SyncStatus;
  /** What the server has not confirmed yet, the oldest first. */
  items: readonly OutboxItem[];
  /** Sends again what was refused. */
  retry: () => Promise<void>;
  /** Gives up one that was refused for good. */
  discard?: (id: string) => Promise<void>;
};

/** How the outbox of the pair is doing. */
export const SyncContext = createContext<Sync>({
  status: { phase: 'ready', pending: 0 },
  items: [],
  retry: async () => {},
});

/** For what waits in the outbox while there is no connection. */
export const sentOnceConnected = 'Отправится, когда появится связь';

/** The message on its way to the server, or nothing once it has arrived. */
export function useMessageDelivery(messageId: string): OutboxItem | undefined {
  const { items } = useContext(SyncContext);
  if (!messageId) return undefined;
  return items.find(({ action }) => {
    const sends = action.type === 'MESSAGE' || action.type === 'VOICE_SEND';
    return sends && action.message.id === messageId;
  });
}
