/*
 * Asks for a confirmation before a game is left and names what it costs. Both buttons only dismiss
 * the sheet. The answer waits in a ref until `onClose` passes it on, so a close without the leave
 * button counts as staying.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

/**
 * `ExitCost` is taken from these keys, so a text added here is at once a cost that callers can
 * pass.
 */
const costs = {
  progress: 'Прогресс этой партии будет потерян. В следующий раз игра начнётся сначала.',
  invitation: 'Игра ещё не началась. Приглашение закончится для вас двоих.',
  wager: 'Партия закончится. Желание выполнит тот, у кого сейчас меньше баллов.',
};

export type ExitCost = keyof typeof costs;

type Props = { cost: ExitCost; onAnswer: (leaves: boolean) => void };

/** Asks whether to leave the game. `onAnswer` is called once the sheet has closed: true only after «Выйти из игры». */
export function GameExitSheet({ cost, onAnswer }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  // A ref, not state: `onClose` must read the value written by the press without waiting for
  // another render.
  const leaves = useRef(false);
  return (
    <Sheet visible title="Выйти из игры?" closeHandle={sheet} onClose={() => onAnswer(leaves.current)}>
      <Txt size={15} color={C.muted}>
        {costs[cost]}
      </Txt>
      <SheetActionAlignmentContext value="center">
        <View style={styles.buttons}>
          <Button prominent title="Остаться в игре" onPress={() => sheet.current?.dismiss()} />
          <Button
            title="Выйти из игры"
            variant="ghost"
            onPress={() => {
              // Has to come before `dismiss`, which leads to `onClose`, where the value is read.
              leaves.current = true;
              sheet.current?.dismiss();
            }}
          />
        </View>
      </SheetActionAlignmentContext>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  buttons: { marginTop: 20, gap: 4 },
});
