import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

const costs = {
  progress: 'Прогресс этой партии будет потерян. В следующий раз игра начнётся сначала.',
  invitation: 'Игра ещё не началась. Приглашение закончится для вас двоих.',
  wager: 'Партия закончится. Желание выполнит тот, у кого сейчас меньше баллов.',
};

/** What leaving a game comes to. */
export type ExitCost = keyof typeof costs;

type Props = { cost: ExitCost; onAnswer: (leaves: boolean) => void };

/** Answers once it has gone, whichever way it was closed: only one of its buttons means to leave. */
export function GameExitSheet({ cost, onAnswer }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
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
