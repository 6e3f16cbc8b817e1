/*
 * The board of a match is drawn here in two forms, one to play on and one to look at. Both hand a
 * function that draws a single cell to the same grid, which calls it with the indexes 0 to 8, row
 * by row. The match itself stays with the caller: a press only reports an index, and a new `tic`
 * brings the changed board back. Once there is a result, both forms colour their cells by the same
 * rule.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { TicTacToeGame } from '@/domain/records/games';
import { haptic } from '@/platform/input/haptic';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { Mark, markColors } from './Mark';

type Props = { tic: TicTacToeGame; mayMove: boolean; onMove: (index: number) => void };

/** The nine cells. Those that can be taken are lighter. */
export function Board({ tic, mayMove, onMove }: Props) {
  const cell = (index: number) => {
    const mark = tic.board[index];
    // A cell can be pressed only while it is empty, the match has no result and the caller allows
    // a move. The same value disables the press and picks the lighter style, so the two can't
    // disagree.
    const free = mayMove && !mark && !tic.result;
    return (
      <MotionPressable
        key={index}
        role="button"
        aria-label={`Клетка ${index + 1} · ${mark ?? 'пусто'}`}
        disabled={!free}
        onPress={() => {
          // The label counts cells from 1, but the move is reported with the index from 0: "Клетка
          // 3" calls `onMove(2)`.
          haptic();
          onMove(index);
        }}
        style={({ pressed }) => [
          styles.cell,
          free && styles.free,
          pressed && styles.pressed,
          outcome(tic, index),
        ]}
      >
        {mark && <Mark mark={mark} stroke={8} />}
      </MotionPressable>
    );
  };
  return <Grid gap={8} cell={cell} />;
}

/** A small board of a finished match. Screen readers skip it, since the result next to it says the same in words. */
export function SmallBoard({ tic }: { tic: TicTacToeGame }) {
  const cell = (index: number) => {
    const mark = tic.board[index];
    return (
      <View key={index} style={[styles.cell, styles.smallCell, outcome(tic, index)]}>
        {mark && <Mark mark={mark} stroke={3} />}
      </View>
    );
  };
  return (
    <View aria-hidden style={styles.small}>
      <Grid gap={4} cell={cell} />
    </View>
  );
}

function Grid({ gap, cell }: { gap: number; cell: (index: number) => ReactNode }) {
  return (
    <View style={{ gap }}>
      {[0, 3, 6].map((first) => (
        <View key={first} style={[styles.row, { gap }]}>
          {[first, first + 1, first + 2].map(cell)}
        </View>
      ))}
    </View>
  );
}

/**
 * A draw or a running match leaves the cells as they are. After a win, the cells outside the line
 * fade and those in it take the winner's colour. This style comes last in both lists, so its
 * border replaces the usual one.
 */
function outcome({ result, line }: TicTacToeGame, index: number) {
  if (!result || result === 'draw') return null;
  if (!line.includes(index)) return styles.beaten;
  // The two digits added to the colour are its alpha in hex: 0x29 is 41 of 255, about 16%. This
  // works only while each mark colour is a hex string of six digits.
  return { borderColor: markColors[result], backgroundColor: `${markColors[result]}29` };
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  cell: {
    flex: 1,
    aspectRatio: 1,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: C.cardRaised,
    backgroundColor: C.card,
  },
  free: { borderColor: C.line, backgroundColor: C.cardRaised },
  pressed: { backgroundColor: C.orangeLight },
  beaten: { opacity: 0.45 },
  small: { width: 108, alignSelf: 'center' },
  smallCell: { borderRadius: 9, borderColor: C.line },
});
