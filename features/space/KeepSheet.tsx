import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  text: string;
  /** What was written can't be saved as it is, so «Сохранить» is disabled. */
  unfit?: boolean;
  /** `onKeep` and `onDrop` are called once the sheet has closed, after `onClose`. */
  onKeep: () => void;
  onDrop: () => void;
  onClose: () => void;
};

/** Asks somebody who leaves a form whether to save what they have written there. */
export function KeepSheet({ title, text, unfit, onKeep, onDrop, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet visible title={title} closeHandle={sheet} onClose={onClose}>
      <Txt size={15} color={C.muted}>
        {text}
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
          disabled={unfit}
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
