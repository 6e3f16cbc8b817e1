/*
 * Turns the note shared by a message into a card. The store and the snapshot together give the
 * view, from which the title, excerpt and picture are taken.
 */
import type { ChatMessage, SharedNoteSnapshot } from '@/domain/records/dialogue';
import type { NoteNode } from '@/domain/records/notes';
import { NotePhoto } from '@/features/space/notes/NotePhoto';
import { sharedNoteExcerpt, sharedNoteView } from '@/store/notes/sharedNotes';
import { useApp } from '@/store/storeContext';
import { SHARED_ENTRY_MEDIA_SIZE, SharedEntryCard, SharedEntryMedia } from './SharedEntryCard';

type Props = { note: SharedNoteSnapshot; message: ChatMessage };

/** The beginning of a note, beside its first picture. */
export function SharedNoteCard({ note, message }: Props) {
  const { state } = useApp();
  const view = sharedNoteView(state, note);
  // Images without a source are passed over, so a later one can still be found. If none is left,
  // the tile shows its icon.
  const picture = view.nodes?.map(pictureOf).find((each) => each?.uri || each?.imageKey);
  return (
    <SharedEntryCard
      title={view.title || 'Запись'}
      excerpt={sharedNoteExcerpt(view)}
      message={message}
      leading={
        <SharedEntryMedia>
          {picture && <NotePhoto {...picture} height={SHARED_ENTRY_MEDIA_SIZE} />}
        </SharedEntryMedia>
      }
    />
  );
}

/**
 * Brings images and links into one shape. Other nodes give undefined, which the search above
 * skips.
 */
function pictureOf(node: NoteNode) {
  if (node.type === 'image') return { uri: node.uri, imageKey: node.imageKey };
  return node.type === 'link' ? { uri: node.imageUri, imageKey: node.imageKey } : undefined;
}
