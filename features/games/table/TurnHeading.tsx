/*
 * Shows a heading about whose turn it is, worded by the mode of the game, and has screen readers
 * announce a change politely.
 */
import { StyleSheet } from 'react-native';
import { memberName } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { canPlayTable, tableTurn } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/** Says whose move it is. The text is muted while this phone waits for the partner. */
export function TurnHeading({ game }: { game: TableGame }) {
  const { state } = useApp();
  const name = memberName(state, tableTurn(game));
  const mayMove = canPlayTable(game, state.activePerson);
  // Used for any mode but 'one-device'. On a shared phone both players read the same heading, so
  // there the name has to be part of it.
  const apart = mayMove ? 'Твой ход' : `Ходит ${name}`;
  return (
    <Txt
      role="heading"
      aria-live="polite"
      size={26}
      weight="serif"
      color={mayMove ? C.ink : C.muted}
      style={styles.heading}
    >
      {game.mode === 'one-device' ? `${name}, твой ход` : apart}
    </Txt>
  );
}

const styles = StyleSheet.create({
  heading: { textAlign: 'center' },
});
