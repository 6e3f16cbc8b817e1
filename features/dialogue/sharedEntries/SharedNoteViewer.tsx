import { useState } from 'react';
import type { SharedNoteSnapshot } from '@/domain/records/dialogue';
import { NoteEditor } from '@/features/space/notes/NoteEditor';
import type { NoteSessionProps } from '@/features/space/notes/useEditingSession';
import { sharedNoteTarget, sharedNoteView } from '@/store/notes/sharedNotes';
import { useApp } from '@/store/storeContext';

type Props = Pick<NoteSessionProps, 'onClose' | 'onReturn' | 'onSent'> & {
  note: SharedNoteSnapshot;
  messageId: string;
};

/** Opens the note that a message shares. If the reader can't open the note any more, shows the copy in the message. */
export function SharedNoteViewer({ note: snapshot, messageId, onClose, onReturn, onSent }: Props) {
  const { state, dispatch, toast } = useApp();
  const target = sharedNoteTarget(state, sharedNoteView(state, snapshot), messageId);
  // If the partner deletes the note or makes it private, its editor stays open until it has saved what was typed. Only
  // then does the copy in the message show.
  const [opened, setOpened] = useState(target.readOnly ? undefined : target);
  const lost = target.readOnly && opened;
  const { note, readOnly } = lost || target;
  return (
    <NoteEditor
      key={`${readOnly} ${note.id}`}
      initial={note}
      readOnly={readOnly}
      onSave={(changed, silent, base) => {
        if (readOnly) return;
        dispatch({ type: 'NOTE_SAVE', note: changed, base });
        if (!silent) toast('Запись сохранена.');
      }}
      onSent={onSent}
      onReturn={readOnly ? undefined : onReturn}
      onClose={lost ? () => setOpened(undefined) : onClose}
    />
  );
}
