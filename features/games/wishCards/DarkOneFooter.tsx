/*
 * Shows an instruction and the buttons that fit the current step, both derived from `wish`.
 * Without an open card the player can draw or leave, a question offers three ratings, and a task
 * can be done and, depending on the answers and the points, skipped or bought out. Simple moves go
 * straight to `onMove`, while `onDone` and `onBuyout` ask the parent to open a sheet first. Each
 * part sits in a slot that remembers its greatest height.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { asWordWithin } from '@/domain/pair/persons';
import type { WishCardGame } from '@/domain/records/games';
import type { WishCardMove } from '@/store/actions';
import { allRight, maySkip, openCard } from '@/store/games/wishCardGame';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { darkOneStep, type Names } from './darkOneStep';

type Props = {
  wish: WishCardGame;
  names: Names;
  onMove: (move: WishCardMove) => void;
  /**
   * Doesn't finish the task by itself: the session opens a sheet, and confirming that sends the
   * move.
   */
  onDone: () => void;
  onBuyout: () => void;
  onLeave: () => void;
};

/**
 * The number is sent as the `rating` and the label repeats it, so the two have to be changed
 * together.
 */
const ratings = [
  [4, 'Верно +4'],
  [2, 'Частично +2'],
  [0, 'Не угадал(а) 0'],
] as const;

export function DarkOneFooter(props: Props) {
  return (
    <View>
      <Slot lowest={58} margin={16}>
        <Instruction {...props} />
      </Slot>
      <Slot lowest={172} atFoot>
        <Buttons {...props} />
      </Slot>
    </View>
  );
}

type SlotProps = { lowest: number; margin?: number; atFoot?: boolean; children: ReactNode };

/** Its height can grow, but never shrinks, so that the card above keeps its place from step to step. */
function Slot({ lowest, margin = 0, atFoot, children }: SlotProps) {
  // With a lowest height of 58 and a margin of 16, a content of 40 needs 56 and leaves 58. A
  // content of 60 raises it to 76, and it stays there when the content shrinks again. The inner
  // view is the one measured, so the height set on the outer one doesn't feed back into the
  // measurement.
  const [minHeight, setMinHeight] = useState(lowest);
  return (
    <View style={[styles.slot, atFoot && styles.atFoot, { minHeight }]}>
      <View
        onLayout={({ nativeEvent: { layout } }) =>
          setMinHeight((before) => Math.max(before, layout.height + margin))
        }
        style={styles.column}
      >
        {children}
      </View>
    </View>
  );
}

function Instruction({ wish, names }: Props) {
  const card = openCard(wish);
  if (!card) return null;

  // The text for a task after a wrong answer is the starting value, and the branches below replace
  // it in the other cases. Questions are tested first, since the answers aren't complete then. The
  // joker comes before `allRight`, because it has no answers to speak of.
  let rest = `, не все ответы верны. Выполни подчинение или ${maySkip(wish, card) ? 'пропусти его' : 'откупись'}.`;
  if (darkOneStep(wish) !== 'task') {
    // One text for two people: the player answers aloud as the partner would, and the partner then
    // judges the answer.
    rest = asWordWithin(`, ответь вслух так, как ответит ${names.other}.\n${names.other}, ответ совпал?`);
  } else if (card.joker) {
    rest = ', твой ход';
  } else if (allRight(wish, card)) {
    rest = ', все ответы верны. Выполни подчинение, чтобы получить баллы, или пропусти его.';
  }
  return (
    <Txt aria-live="polite" color={C.muted} maxFontSizeMultiplier={GROWTH.panel} style={styles.instruction}>
      <Txt weight="bold" maxFontSizeMultiplier={GROWTH.panel}>
        {names.turn}
      </Txt>
      {rest}
    </Txt>
  );
}

function Buttons({ wish, onMove, onDone, onBuyout, onLeave }: Props) {
  // A hook has to run on each render, so this stands before the early returns although only the
  // ratings use it.
  const worded = useGenderText(wish.turn);
  const card = openCard(wish);
  const step = darkOneStep(wish);
  if (!card) {
    return (
      <>
        <Button title="Вытянуть карту" onPress={() => onMove({ move: 'draw' })} />
        <Button title="Закончить игру" variant="ghost" onPress={onLeave} />
      </>
    );
  }
  if (step !== 'task') {
    // The number of the question is also part of the key, so the second question gets new buttons
    // instead of taking over those that were just pressed.
    const question = step === 'first question' ? 0 : 1;
    return ratings.map(([rating, title]) => (
      <Button
        key={`${question}:${rating}`}
        title={worded(title)}
        variant="secondary"
        onPress={() => onMove({ move: 'answer', question, rating })}
      />
    ));
  }
  // Skipping is a `finish` move with `skip: true`. It is sent at once, without the sheet that a
  // completed task goes through.
  const pass = (
    <Button title="Пропустить" variant="secondary" onPress={() => onMove({ move: 'finish', skip: true })} />
  );
  // With right answers the task is voluntary, so it can be skipped whatever `maySkip` says. A card
  // without points shows no reward in the button.
  if (allRight(wish, card)) {
    return (
      <>
        <Button title={card.points == null ? 'Выполнить' : `Выполнить +${card.points}`} onPress={onDone} />
        {pass}
      </>
    );
  }
  // Skipping and buying out exclude each other here, and `maySkip` decides which one is offered.
  // The instruction above uses the same test, so text and button agree.
  return (
    <>
      {maySkip(wish, card) ? pass : <Button title="Откупиться" variant="secondary" onPress={onBuyout} />}
      <Button title="Выполнено" onPress={onDone} />
    </>
  );
}

const styles = StyleSheet.create({
  slot: { justifyContent: 'center' },
  // The lowest button keeps its place, also in a step with fewer buttons.
  atFoot: { justifyContent: 'flex-end' },
  column: { gap: 8 },
  instruction: { textAlign: 'center' },
});
