import { messageOf } from '@/domain/dialogue/messages';
import type { Memory } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import type { AlbumEntry } from './story';

/** What somebody is about to delete from the moments, and how they are asked and told. */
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

/** A cover or an answer can't be taken out of its moment, and takes the whole of it along. */
export function deletionOfEntry({ memory, savedId = '' }: AlbumEntry): MomentDeletion {
  if (!memory) return deletionOfMoment(savedId);
  const action = { type: 'MEMORY_DELETE', id: memory.id } as const;
  // When a picture belongs to a moment with words, only the picture goes.
  if (!savedId) return { ...deletionOfMoment(savedId), action };
  return memory.drawing
    ? { action, question: 'Удалить рисунок?', notice: 'Рисунок удалён.' }
    : { action, question: 'Удалить фото?', notice: 'Фото удалено.' };
}

/**
 * What of it both go on seeing in the dialogue.
 *
 * @param confirmed as the server has it: what hasn't been sent yet stands nowhere
 */
export function whatStays(
  confirmed: PairState,
  { action: { type, id } }: MomentDeletion,
): string | undefined {
  const ids =
    type === 'MEMORY_DELETE' ? [id] : confirmed.savedMoments.find((each) => each.id === id)?.mediaIds;
  const staying = confirmed.memories.filter(
    (memory) => ids?.includes(memory.id) && isInDialogue(confirmed, memory),
  );
  if (staying.length > 1) return 'Фото останутся в диалоге.';
  const [memory] = staying;
  return memory && (memory.drawing ? 'Рисунок останется в диалоге.' : 'Фото останется в диалоге.');
}

function isInDialogue(state: PairState, { sourceMessageId, createdAt = 0 }: Memory): boolean {
  if (!sourceMessageId) return false;
  if (messageOf(state, sourceMessageId)) return true;
  // Only the newest messages are always loaded. What is older has hardly ever been deleted.
  const { tail = [], older } = state.chatPage ?? {};
  const loadedSince = messageOf(state, tail[0] ?? '')?.createdAt ?? 0;
  return Boolean(older) && createdAt < loadedSince;
}
