/*
 * Turns notes, wishes and pictures into payloads for sharing. Each pairs plain wording, in `title`
 * and `text`, with a `message` of structured data, such as a note's snapshot or a picture's keys.
 * Only a note's payload can be marked private.
 */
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
  // Blank parts are dropped before joining, so a wish with a link but no description gives the
  // heading, one empty line and the link.
  return {
    title,
    text: [heading, description, wish.link].filter((part) => part?.trim()).join('\n\n'),
    private: false,
    message: { text: heading, sharedWish: { sourceId, title, description } },
  };
}

type Picture = Partial<Pick<Memory, 'imageKey' | 'uri' | 'drawing'>>;

/**
 * Shares a picture of the timeline. `momentId` names the memory or the saved moment that it belongs to, so that the
 * message doesn't add the picture to the timeline once more.
 */
export function shareMemory(memory: Picture & Pick<Memory, 'id'>): SharePayload {
  const payload = sharePicture(memory);
  // The picture's message is spread first, because a new object with `momentId` alone would lose
  // the image and the drawing.
  return { ...payload, message: { ...payload.message, momentId: memory.id } };
}

/**
 * An empty `drawing` counts as none, so the title then says that this is a photo.
 */
function sharePicture(picture: Picture): SharePayload {
  const { imageKey, uri: imageUri, drawing } = picture;
  return {
    title: drawing?.length ? 'Рисунок' : 'Фото',
    text: '',
    private: false,
    message: { imageKey, imageUri, drawing },
  };
}
