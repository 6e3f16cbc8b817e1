import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  /** Says what stays after the deletion, such as the same photo in the dialogue. */
  note?: string | null;
  embedded?: boolean;
  /** Called once the sheet has closed, after `onClose`. */
  onConfirm: () => void;
  /** Called once the sheet has closed, whatever was answered. The owner then stops rendering it. */
  onClose: () => void;
};

/** Asks before a moment, a note or a wish is deleted for both. */
export function DeletionSheet({ title, note, embedded, onConfirm, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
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

const styles = StyleSheet.create({
  note: { marginBottom: 16 },
  choice: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
});
