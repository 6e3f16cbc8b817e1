/*
 * Asks whether the player has done the task, and reports a yes. The sheet is visible from its
 * first render, so the parent opens it by mounting it and has to remove it in `onClose`.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';

type Props = {
  name: string;
  /** Called when the sheet has closed, so that the player sees the card move away. */
  onDone: () => void;
  onClose: () => void;
};

export function TaskDoneSheet({ name, onDone, onClose }: Props) {
  // Both answers close the sheet through this handle. Just the yes hands over `onDone`, so «Ещё
  // нет» leaves the game as it was.
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet visible title={`${name}, подчинение выполнено?`} closeHandle={sheet} onClose={onClose}>
      <SheetActionAlignmentContext value="center">
        <View style={styles.answers}>
          <Button prominent title="Да, выполнено" onPress={() => sheet.current?.dismiss(onDone)} />
          <Button title="Ещё нет" variant="ghost" onPress={() => sheet.current?.dismiss()} />
        </View>
      </SheetActionAlignmentContext>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  answers: { gap: 4 },
});
