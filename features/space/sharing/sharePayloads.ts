import type { Memory } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { wishDescription } from '@/domain/space/wishes';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { noteShareText } from '@/store/notes/noteOperations';
import { sharedNoteSnapshot } from '@/store/notes/sharedNotes';

export function shareNote(note: Note): SharePayload {
  return {
    title: note.title || 'Запись',
    text: noteShareText(note),
    private: note.visibility === 'private',
    message: { sharedNote: sharedNoteSnapshot(note) },
  };
}

export function shareWish(wish: Wish): SharePayload {
  const { id: sourceId, title } = wish;
  const heading = `Желание: ${title}`;
  const description = wishDescription(wish);
  return {
    title,
    text: [heading, description, wish.link].filter((part) => part?.trim()).join('\n\n'),
    private: false,
    message: { text: heading, sharedWish: { sourceId, title, description } },
  };
}

/** With the memory's id, so that the message doesn't become a second memory. */
export function shareMemory(memory: Memory): SharePayload {
  const payload = sharePicture(memory);
  return { ...payload, message: { ...payload.message, momentId: memory.id } };
}

export function sharePicture(picture: Partial<Pick<Memory, 'imageKey' | 'uri' | 'drawing'>>): SharePayload {
  const { imageKey, uri: imageUri, drawing } = picture;
  return {
    title: drawing?.length ? 'Рисунок' : 'Фото',
    text: '',
    private: false,
    message: { imageKey, imageUri, drawing },
  };
}
