import { isHopeless, type OutboxItem } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { outboxStorage } from '@/cloud/outbox/outboxStorage';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { DeviceStorage } from '@/platform/storage/storageTypes';
import { pairsLeft } from './begunAlone';

/**
 * Sends what somebody has said to a former partner, and nobody has sent yet, into the dialogue in which it was said. What the
 * server doesn't take any more stays in the outbox of that pair, which sends it should the two return.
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
        // The others would fare no better.
        if (!isHopeless((error as Error).message)) break;
      }
    }
  }
}

function isWord({ action, error }: OutboxItem, _: number, items: OutboxItem[]): boolean {
  if ((action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND') || isHopeless(error)) return false;
  const { id } = action.message;
  return !items.some(({ action: later }) => later.type === 'MESSAGE_DELETE' && later.id === id);
}
