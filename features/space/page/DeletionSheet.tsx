import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';

type Props = {
  title: string;
  embedded?: boolean;
  /** Once the sheet has gone, after `onClose`. */
  onConfirm: () => void;
  /** Its owner then takes the sheet away. */
  onClose: () => void;
};

/** Asks before a moment, a note or a wish is deleted for both. */
export function DeletionSheet({ title, embedded, onConfirm, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet visible embedded={embedded} title={title} closeHandle={sheet} onClose={onClose}>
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

const styles = StyleSheet.create({ choice: { flexDirection: 'row', gap: 10 }, half: { flex: 1 } });
