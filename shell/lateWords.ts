import { isHopeless, type OutboxItem } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { outboxStorage } from '@/cloud/outbox/outboxStorage';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { DeviceStorage } from '@/platform/storage/storageTypes';
import { pairsLeft } from './begunAlone';

/**
 * Sends messages to a former partner that were still waiting in the outbox when the pair ended. They go into the
 * dialogue in which they were written. What the server doesn't take any more stays in that outbox.
 */
export async function sendLateWords(
  storage: DeviceStorage,
  { userId, pairId: own, uploadAction, sendToPast }: RemoteStore,
): Promise<void> {
  for (const pairId of await pairsLeft(storage, { userId, pairId: own })) {
    const left = outboxStorage(storage, outboxKey({ userId, pairId }));
    const { items } = await left.read();
    for (const { id, action } of items.filter(isWord)) {
      try {
        await sendToPast(pairId, id, await uploadAction(action));
        left.remove([id]);
      } catch (error) {
        // There is no connection, or the server has a fault. The other messages wouldn't arrive either.
        if (!isHopeless((error as Error).message)) break;
      }
    }
  }
}

/** Whether an item is a message that can still be sent, and that the person hasn't deleted since. */
function isWord({ action, error }: OutboxItem, _: number, items: OutboxItem[]): boolean {
  if ((action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND') || isHopeless(error)) return false;
  const { id } = action.message;
  return !items.some(({ action: later }) => later.type === 'MESSAGE_DELETE' && later.id === id);
}
