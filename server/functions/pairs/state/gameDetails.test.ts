import type { TableGame } from '@/domain/records/games';
import { type Game, gamesIn, splitGames } from './gameDetails';

const game = { id: 'old', gameId: 'tic-tac-toe', ticHistory: [{ round: 0, at: 1 }] } as unknown as TableGame;

test('the details of an old game are written with the change that succeeds, and only with that one', () => {
  const ended = new Set([game.id]);
  const before: Game[] = [game];
  // The first change isn't stored, as if another instance had been faster. So the same is worked out again.
  splitGames([game], ended, before);
  const { list, apart } = splitGames([game], ended, before);
  expect(apart).toEqual([{ gameId: 'old', content: JSON.stringify({ ticHistory: game.ticHistory }) }]);
  expect(splitGames([game], ended, list)).toEqual({ list, apart: [] });

  const read = gamesIn(JSON.parse(JSON.stringify(list)));
  expect(splitGames(read, ended, []).apart).toEqual([]);
});
