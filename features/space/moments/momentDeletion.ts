import { goesToDialogue } from '@/cloud/outbox/delivery';
import { messageOf } from '@/domain/dialogue/messages';
import type { Memory } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import { momentForMessage } from '@/domain/space/memories';
import { deliveryOf, type Sync } from '@/ui/sync/syncContext';
import type { AlbumEntry } from './story';

export type MomentDeletion = {
  action: { type: 'MOMENT_DELETE' | 'MEMORY_DELETE'; id: string };
  question: string;
  notice: string;
};

export const deletionOfMoment = (id: string): MomentDeletion => ({
  action: { type: 'MOMENT_DELETE', id },
  question: 'Удалить момент?',
  notice: 'Момент удалён.',
});

/**
 * The deletion of one picture in an album. If that is the cover of a moment or a photo that answers a question, it
 * can't be deleted alone, and the whole moment goes.
 */
export function deletionOfEntry({ memory, savedId = '' }: AlbumEntry): MomentDeletion {
  if (!memory) return deletionOfMoment(savedId);
  const action = { type: 'MEMORY_DELETE', id: memory.id } as const;
  return memory.drawing
    ? { action, question: 'Удалить рисунок?', notice: 'Рисунок удалён.' }
    : { action, question: 'Удалить фото?', notice: 'Фото удалено.' };
}

/**
 * Tells the person that deleted pictures stay in the dialogue, or will still be sent there. Undefined if none of them
 * does.
 */
export function whatStays(
  state: PairState,
  sync: Sync,
  { action: { type, id } }: MomentDeletion,
): string | undefined {
  const ids = type === 'MEMORY_DELETE' ? [id] : state.savedMoments.find((each) => each.id === id)?.mediaIds;
  const staying = state.memories.filter((memory) => {
    const delivery = deliveryOf(sync, memory.sourceMessageId ?? '');
    return ids?.includes(memory.id) && isInDialogue(state, memory) && (!delivery || goesToDialogue(delivery));
  });
  if (staying.length > 1) return 'Фото останутся в диалоге.';
  const [memory] = staying;
  return memory && (memory.drawing ? 'Рисунок останется в диалоге.' : 'Фото останется в диалоге.');
}

function isInDialogue(state: PairState, memory: Memory): boolean {
  const { sourceMessageId, createdAt = 0 } = memory;
  if (state.messages.some((message) => momentForMessage({ memories: [memory] }, message))) return true;
  if (!sourceMessageId) return false;
  // A message that is older than those loaded is taken to be still there, since people hardly ever delete old ones.
  const { tail = [], older } = state.chatPage ?? {};
  const loadedSince = messageOf(state, tail[0] ?? '')?.createdAt ?? 0;
  return Boolean(older) && createdAt < loadedSince;
}
