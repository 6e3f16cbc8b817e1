import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { useGenderText } from '@/cloud/account/useGenderText';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import { canReadEntry } from '@/domain/space/sharedRecords';
import { isPassedOn } from '@/store/notes/sharedNotes';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { deletedFrom } from '@/ui/sync/fate';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';

const IN_DIALOGUE = 'То, что уже в диалоге, останется там.';

/** The page from which each deletion takes something, and what stays of it. Of moments, only their photos may stay. */
const pages = {
  NOTE_DELETE: { name: 'Заметок', stays: `${IN_DIALOGUE} Дописанное позже исчезнет.` },
  WISH_DELETE: { name: 'Желаний', stays: `${IN_DIALOGUE} Сохранятся название и описание.` },
  MOMENT_DELETE: { name: 'Моментов', stays: '' },
  MEMORY_DELETE: { name: 'Моментов', stays: '' },
};

type Deletion = { type: keyof typeof pages; id: string };

type Props = {
  title: string;
  deletion: Deletion;
  /** Says which photos stay in the dialogue. */
  photos?: string | null;
  embedded?: boolean;
  /** Called once the sheet has closed, after `onClose`. */
  onConfirm: () => void;
  /** Called once the sheet has closed, whatever was answered. The owner then stops rendering it. */
  onClose: () => void;
};

/** Asks before a moment, a note or a wish is deleted. */
export function DeletionSheet({ title, deletion, photos, embedded, onConfirm, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  const hasPartner = useHasPartner();
  const worded = useGenderText();
  // Asks the server's state: what still waits here to be sent, or to be shared, never reaches the partner.
  const isShared = useSync(({ confirmedState }) => canPartnerRead(confirmedState, deletion));
  const isInDialogue = useSync(({ confirmedState }) => isPassedOn(confirmedState, deletion.id));
  const { name, stays } = pages[deletion.type];
  const note = [
    isShared && hasPartner && worded(`Исчезнет из «${name}» у вас обоих.`),
    (isShared || isInDialogue) && stays,
    photos,
  ]
    .filter(Boolean)
    .join(' ');
  return (
    <Sheet visible embedded={embedded} title={title} closeHandle={sheet} onClose={onClose}>
      {note && (
        <Txt size={13} color={C.muted} style={styles.note}>
          {note}
        </Txt>
      )}
      <View style={styles.choice}>
        <Button
          title="Отмена"
          variant="secondary"
          prominent
          style={styles.half}
          onPress={() => sheet.current?.dismiss()}
        />
        <Button
          title="Удалить"
          prominent
          style={styles.half}
          onPress={() => sheet.current?.dismiss(onConfirm)}
        />
      </View>
    </Sheet>
  );
}

const canPartnerRead = (state: PairState, { type, id }: Deletion): boolean =>
  state[deletedFrom[type]].some(
    (each) => each.id === id && canReadEntry(each, otherPerson(state.activePerson)),
  );

const styles = StyleSheet.create({
  note: { marginBottom: 16 },
  choice: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
});
