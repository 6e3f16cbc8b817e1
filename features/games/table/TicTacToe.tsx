/*
 * Draws a tic-tac-toe match and has its moves spoken. No board is kept here for drawing: a tap
 * dispatches `TABLE_GAME_MOVE`, and the changed board comes back through `tic`. The person 'me'
 * has X and 'partner' has O, on whichever phone this runs; the name labels and `useSpokenMove`
 * both rely on that.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { sameContent } from '@/domain/base/sameContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame, TicTacToeGame, TicTacToeMark } from '@/domain/records/games';
import { outOfReach } from '@/platform/input/keyControl';
import { announce } from '@/platform/screen/announce';
import { canPlayTable, moveReference } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C } from '@/ui/tokens';
import { Board } from './Board';
import { markColors } from './Mark';
import { matchOutcome } from './matchOutcome';
import { TurnHeading } from './TurnHeading';

export function TicTacToe({ game, tic }: { game: TableGame; tic: TicTacToeGame }) {
  const { state, dispatch } = useApp();
  // The result goes before the turn, so the winner stays lit after the last move. A result that is
  // neither X nor O lights nobody.
  const lit = tic.result ?? tic.turn;
  useSpokenMove(game, tic);
  return (
    <View style={styles.column}>
      <Row style={styles.players}>
        <Player name={memberName(state, 'me')} mark="X" lit={lit === 'X'} />
        <Player name={memberName(state, 'partner')} mark="O" lit={lit === 'O'} />
      </Row>
      {/* After the last move it is nobody's turn. The heading is only hidden, so that the board keeps its place. */}
      <View {...outOfReach(Boolean(tic.result))} style={tic.result && styles.unseen}>
        <TurnHeading game={game} />
      </View>
      <Board
        tic={tic}
        mayMove={canPlayTable(game, state.activePerson)}
        onMove={(index) => dispatch({ type: 'TABLE_GAME_MOVE', ...moveReference(game), index })}
      />
      {game.wager ? (
        <Card style={styles.wager}>
          <Txt size={13} color={C.muted}>
            Играете на желание
          </Txt>
          <Txt size={16} weight="medium">
            {game.wager}
          </Txt>
        </Card>
      ) : null}
    </View>
  );
}

/** Has a screen reader say where the partner has moved, so that nobody has to search nine cells, and who has won. */
function useSpokenMove(game: TableGame, { board }: TicTacToeGame) {
  const { state } = useApp();
  const { mode, round } = game;
  const theirs = state.activePerson === 'me' ? 'O' : 'X';
  const name = memberName(state, otherPerson(state.activePerson));
  // On a shared device no single move is spoken, only the outcome.
  const apart = mode === 'two-devices';
  const outcome = matchOutcome(state, game);
  // Starts with the board as it is on mounting, so the first run of the effect finds no
  // difference, and opening a match with five marks on it announces nothing. A ref is enough,
  // since nothing drawn depends on it.
  const seen = useRef({ round, board });
  useEffect(() => {
    const before = seen.current;
    // Has to be stored before the early return. Otherwise, after a change from round 1 to 2,
    // `before.round` would stay 1 and every move of the new round would be skipped.
    seen.current = { round, board };
    // The server's reply to a move brings the same marks again. They needn't be announced twice.
    if (round !== before.round || sameContent(board, before.board)) return;
    // Finds the first cell that has the partner's mark now and didn't have it before. If O appears
    // at index 4, cell 5 is announced, as people count from one. After the person's own move
    // nothing matches, and -1 leaves `move` undefined.
    const taken = board.findIndex((mark, index) => mark === theirs && before.board[index] !== mark);
    const move = apart && taken >= 0 ? `${name}: клетка ${taken + 1}` : undefined;
    // A winning move of the partner gives both parts in one announcement. The person's own move in
    // an undecided match gives an empty string, which isn't spoken.
    const news = [move, outcome].filter(Boolean).join('. ');
    if (news) announce(news);
  }, [round, board, apart, theirs, name, outcome]);
}

/** The name of a player. While it is their turn, it is lit in the colour of their mark. */
function Player({ name, mark, lit }: { name: string; mark: TicTacToeMark; lit: boolean }) {
  const reduced = useReducedMotion();
  // Below, `1F` is appended as the alpha part, 31 of 255 or about 12%, so the colours in
  // `markColors` have to be six-digit hex values.
  const color = markColors[mark];
  // The light stays mounted at opacity 0, so that it can fade both in and out. With reduced motion
  // it switches at once.
  return (
    <View style={styles.player}>
      <Animated.View
        style={[
          styles.light,
          { borderColor: color, backgroundColor: `${color}1F`, opacity: lit ? 1 : 0 },
          !reduced && { transitionProperty: 'opacity', transitionDuration: 180 },
        ]}
      />
      <Txt size={15} weight="semi" color={lit ? color : C.muted} style={styles.name}>
        {`${name} · ${mark}`}
      </Txt>
    </View>
  );
}

/**
 * The radius of 23 is half the `minHeight` of 46, which gives round ends. `light` repeats it to
 * match the outline of `player`, so the two have to change together.
 */
const styles = StyleSheet.create({
  column: { width: '100%', maxWidth: 420, alignSelf: 'center', gap: 20, paddingTop: 8 },
  players: { alignItems: 'stretch', gap: 8 },
  player: {
    flex: 1,
    justifyContent: 'center',
    minHeight: 46,
    paddingHorizontal: 12,
    borderRadius: 23,
    backgroundColor: C.card,
  },
  light: { ...StyleSheet.absoluteFill, borderRadius: 23, borderWidth: 1 },
  name: { textAlign: 'center' },
  unseen: { opacity: 0 },
  wager: { padding: 16, gap: 4 },
});
