import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

type Props = {
  /** Both once the sheet has gone, after `onClose`. */
  onKeep: () => void;
  onDrop: () => void;
  onClose: () => void;
};

/** Asks what becomes of the words written in a wish that the partner has deleted meanwhile. */
export function LostWishSheet({ onKeep, onDrop, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet visible title="Этого желания больше нет" closeHandle={sheet} onClose={onClose}>
      <Txt size={15} color={C.muted}>
        Его удалили, пока ты пишешь. Можно сохранить твою версию как новое желание.
      </Txt>
      <View style={styles.choice}>
        <Button
          title="Не сохранять"
          variant="secondary"
          prominent
          style={styles.half}
          onPress={() => sheet.current?.dismiss(onDrop)}
        />
        <Button
          title="Сохранить"
          prominent
          style={styles.half}
          onPress={() => sheet.current?.dismiss(onKeep)}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  choice: { flexDirection: 'row', gap: 10, marginTop: 20 },
  half: { flex: 1 },
});
