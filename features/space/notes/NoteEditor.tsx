import { useEffect, useState } from 'react';
import { ActivityIndicator } from 'react-native';
import type { Note } from '@/domain/records/notes';
import { whenRead } from '@/host/device/deviceValues';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C, GROWTH } from '@/ui/tokens';
import { noteDraftKey } from './drafts/noteDraft';
import { NoteReader } from './NoteReader';
import { NoteSession } from './NoteSession';
import type { NoteSessionProps } from './useEditingSession';

type Props = Omit<NoteSessionProps, 'scope' | 'draftKey' | 'wasStored'> & { readOnly?: boolean };

/** One note on a full screen. It is saved by closing it; until then it is a draft on this device. */
export function NoteEditor({ readOnly = false, ...props }: Props) {
  return readOnly ? <ReadOnlyNote note={props.initial} onClose={props.onClose} /> : <DraftGate {...props} />;
}

function ReadOnlyNote({ note, onClose }: { note: Note; onClose: () => void }) {
  const title = (
    <Txt
      role="heading"
      size={23}
      weight="serif"
      lines={1}
      maxFontSizeMultiplier={GROWTH.heading}
      style={{ flex: 1 }}
    >
      {note.title || 'Запись'}
    </Txt>
  );
  return (
    <Sheet visible full scroll={false} title={title} onClose={onClose}>
      {(covered) => <NoteReader note={note} contentInsets={covered} />}
    </Sheet>
  );
}

/** Opens the editor only once the note's draft has been read from the device. Typing before that would overwrite it. */
function DraftGate(props: Omit<Props, 'readOnly'>) {
  const { initial, onClose } = props;
  const { state, deviceValues } = useApp();
  const [{ scope, draftKey, wasStored }] = useState(() => {
    const stored = state.notes.some(({ id }) => id === initial.id);
    const key = noteDraftKey(initial.id, stored, initial.kind);
    return { scope: deviceValues, draftKey: key, wasStored: stored };
  });
  const [phase, setPhase] = useState(() => (scope.get(draftKey) === undefined ? 'loading' : 'loaded'));

  useEffect(() => {
    // Reading usually takes a frame or two. Only if it takes longer, a sheet shows that something is loading.
    const timer = setTimeout(() => setPhase((now) => (now === 'loading' ? 'slow' : now)), 150);
    void whenRead(scope, draftKey).then(() => setPhase('loaded'));
    return () => clearTimeout(timer);
  }, [scope, draftKey]);

  if (phase === 'loaded') {
    return <NoteSession {...props} scope={scope} draftKey={draftKey} wasStored={wasStored} />;
  }
  return (
    <Sheet visible={phase === 'slow'} full closeInPlace title={initial.title || 'Запись'} onClose={onClose}>
      <ActivityIndicator aria-label="Загрузка" color={C.sageDark} />
    </Sheet>
  );
}
