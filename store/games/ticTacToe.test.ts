/*
 * Plays matches from lists of cells, X and O in turn, and checks how a match ends, which moves are
 * refused and who opens the next one.
 */
import { newTicTacToe, nextTicTacToe, ticTacToeMove } from './ticTacToe';

const play = (...cells: number[]) => cells.reduce(ticTacToeMove, newTicTacToe());

test.each([
  ['three in a row', [0, 3, 1, 4, 2], { result: 'X', line: [0, 1, 2], turn: 'O' }],
  ['the first of two lines made at once', [0, 3, 1, 4, 5, 6, 8, 7, 2], { result: 'X', line: [0, 1, 2] }],
  ['a diagonal of the other mark', [0, 2, 1, 4, 3, 6], { result: 'O', line: [2, 4, 6], turn: 'X' }],
  ['a full board', [0, 1, 2, 4, 3, 5, 7, 6, 8], { result: 'draw', line: [], turn: 'O' }],
])('%s ends the match', (_, cells, expected) => {
  expect(play(...cells)).toMatchObject(expected);
});

test('a move that is none changes nothing', () => {
  const running = play(0);
  // Cell 0 is taken, 9 and -1 are off the board, and the rest are no integers. `toBe` demands the
  // same object, not an equal copy.
  for (const cell of [0, 9, -1, 4.5, '4', undefined]) {
    expect(ticTacToeMove(running, cell as number)).toBe(running);
  }
  const won = play(0, 3, 1, 4, 2);
  expect(ticTacToeMove(won, 8)).toBe(won);
});

test('the marks take turns in opening a match', () => {
  const second = nextTicTacToe(play(0, 3, 1, 4, 2));
  expect(second).toEqual({ board: Array(9).fill(null), starter: 'O', turn: 'O', result: null, line: [] });
  // Back to X by the `starter` alone; the second match was never played.
  expect(nextTicTacToe(second).turn).toBe('X');
});
