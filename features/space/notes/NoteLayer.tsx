/*
 * Turns the session's current layer into the component that lies over the editor. Sending, adding
 * a link and confirming a deletion are handed back to the session, and closing shows `undefined`
 * there, which takes the layer away.
 */
import { DeletionSheet } from '@/features/space/page/DeletionSheet';
import { ShareSheet } from '@/media/sharing/ShareSheet';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { Sheet } from '@/ui/sheet/Sheet';
import { LinkInsertForm } from './LinkInsertForm';
import type { EditingSession, Layer } from './session/editingSession';

/** The viewer, form or question that lies over the note editor. */
export function NoteLayer({ layer, session }: { layer: Layer; session: EditingSession }) {
  const close = () => session.show(undefined);
  switch (layer.kind) {
    case 'photos':
      return <PhotoViewer values={layer.images} initialIndex={layer.index} onClose={close} />;
    case 'share':
      return <ShareSheet embedded payload={layer.payload} onClose={close} onSent={session.toDialogue} />;
    // The layer itself holds the initial values of the form, so whoever shows it decides what the
    // person starts with.
    case 'link':
      return (
        <Sheet visible embedded title="Вставить ссылку" onClose={close}>
          <LinkInsertForm initial={layer} onSave={session.addLink} />
        </Sheet>
      );
    case 'delete':
      return (
        <DeletionSheet
          embedded
          title="Удалить заметку?"
          deletion={{ type: 'NOTE_DELETE', id: session.noteId }}
          onConfirm={session.deleteNote}
          onClose={close}
        />
      );
    // An `access` layer would draw nothing here. `NoteSession` shows that one itself, as a menu.
    default:
      return null;
  }
}
