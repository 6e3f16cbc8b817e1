/*
 * Gives the line of text for a finished match in `game.tic`: the winner's name, or a draw if there
 * is no winner.
 */
import { memberName } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { tableGameWinner } from '@/store/games/gameWagers';

export function matchOutcome(state: PairState, game: TableGame): string | undefined {
  // Without this test, a match that is still running would read as a draw.
  if (!game.tic?.result) return undefined;
  const winner = tableGameWinner(game);
  return winner ? `Победа – ${memberName(state, winner)}` : 'Ничья';
}
