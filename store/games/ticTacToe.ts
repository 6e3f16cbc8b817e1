/*
 * Keeps the rules of the game as pure functions: a move returns a new game, or the same object if
 * it is refused.
 */
import type { TicTacToeGame, TicTacToeMark } from '@/domain/records/games';

/** Rows, columns, diagonals. When one move completes two lines, the earlier one is shown. */
export const winLines = [
  [0, 1, 2],
  [3, 4, 5],
  [6, 7, 8],
  [0, 3, 6],
  [1, 4, 7],
  [2, 5, 8],
  [0, 4, 8],
  [2, 4, 6],
];

const otherMark = (mark: TicTacToeMark): TicTacToeMark => (mark === 'X' ? 'O' : 'X');

export function newTicTacToe(starter: TicTacToeMark = 'X'): TicTacToeGame {
  return { board: Array(9).fill(null), starter, turn: starter, result: null, line: [] };
}

export function nextTicTacToe(game: TicTacToeGame): TicTacToeGame {
  return newTicTacToe(otherMark(game.starter));
}

/**
 * The turn passes even with the last move, so after a win `turn` names the loser. The line is
 * looked for before the draw, so a winning move that fills the board still wins.
 */
export function ticTacToeMove(game: TicTacToeGame, index: number): TicTacToeGame {
  const { turn, result } = game;
  // Off the board the cell is `undefined`, not null, so this also refuses 9 or -1.
  if (result || !Number.isInteger(index) || game.board[index] !== null) return game;
  const board = game.board.map((mark, cell) => (cell === index ? turn : mark));
  const line = winLines.find((cells) => cells.every((cell) => board[cell] === turn));
  return {
    ...game,
    board,
    turn: otherMark(turn),
    result: line ? turn : board.includes(null) ? null : 'draw',
    line: line ? [...line] : [],
  };
}
