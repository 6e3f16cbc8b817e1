/*
 * Asks how many points the player whose turn it is pays to the partner, and hands the amount to
 * `onPay`. The typed text is the only state: the amount, whether it can be paid and the message
 * under the field are derived from it on each render. Paying doesn't close the sheet from in here,
 * so that is up to the parent, while cancelling dismisses it through the sheet's handle.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { asWordWithin } from '@/domain/pair/persons';
import type { WishCardGame } from '@/domain/records/games';
import { keyboard } from '@/platform/input/keyboard';
import { canTransfer } from '@/store/games/wishCardGame';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { buyoutProblem } from './darkOneStep';
import { PointsField } from './PointsField';
import { typedPoints } from './wishSession';

/**
 * `onPay` is called only with an amount that `canTransfer` accepts.
 */
type Props = { wish: WishCardGame; otherName: string; onPay: (amount: number) => void; onClose: () => void };

/** A player can pay the partner points instead of doing the task. The partner says the price, the player types it. */
export function BuyoutSheet({ wish: { points, turn }, otherName, onPay, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  const [text, setText] = useState('');
  const amount = typedPoints(text);
  // The payer is the player in `turn`, whose points are also the ones shown as available.
  const valid = canTransfer(points, turn, amount);
  const problem = buyoutProblem(points, turn, text);
  const pay = () => {
    // The keyboard's submit key calls this as well, and the disabled button doesn't stop that, so
    // the amount is tested here too.
    if (valid) onPay(amount);
  };
  // Serves the cancel button and also `beforeClose`, so the keyboard goes down in both cases
  // before the sheet is dismissed.
  const cancel = () => {
    keyboard.dismiss();
    sheet.current?.dismiss();
  };
  return (
    <Sheet visible title="Откупиться" closeHandle={sheet} beforeClose={cancel} onClose={onClose}>
      <SheetActionAlignmentContext value="center">
        <View style={styles.column}>
          <Txt size={16}>{asWordWithin(`Сколько баллов ${otherName} требует за списание?`)}</Txt>
          <Txt color={C.muted}>{`Доступно ${points[turn]}`}</Txt>
          <PointsField
            aria-label="Количество баллов для откупа"
            placeholder="Количество баллов"
            value={text}
            onChangeText={setText}
            onSubmitEditing={pay}
          />
          <Txt aria-live="polite" color={C.muted} style={styles.problem}>
            {problem}
          </Txt>
          <Button prominent title="Подтвердить" disabled={!valid} onPress={pay} />
          <Button title="Отмена" variant="ghost" onPress={cancel} />
        </View>
      </SheetActionAlignmentContext>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  column: { gap: 8 },
  // An empty line stays as high as one with a text, or the field would move while the person types.
  problem: { minHeight: 21 },
});
