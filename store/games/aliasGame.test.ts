/*
 * Plays whole games through `moveAliasGame` and checks the dealing, the end of a turn, the winner,
 * the blitz and the reading of stored games. The tests share one dealt game, a running copy and a
 * tied one. That works because each move gives back a new game, or the very same object if it is
 * refused, which `toBe` relies on. The word lists are mocked, so the expected words depend on the
 * seed and the order of random draws alone.
 */
import type { AliasGame, AliasTurn } from '@/domain/records/games';
import type { AliasMove } from '@/store/actions';
import {
  aliasNeedsBlitz,
  aliasPerson,
  aliasScores,
  moveAliasGame,
  newAliasGame,
  validAliasGame,
} from './aliasGame';

// Set 3 reads "3-0" to "3-9", so that a word tells where it comes from.
jest.mock('./texts/aliasWords', () => ({
  aliasWordSets: Array.from({ length: 100 }, (_, set) =>
    Array.from({ length: 10 }, (_, word) => `${set}-${word}`),
  ),
}));

/**
 * The partner explains turns 0, 2 and 4, and "me" turns 1, 3 and 5.
 */
const game = newAliasGame('table-1', 'partner');
/**
 * Applies the moves in order, with the clock fixed at 5000 for moves without a time of their own.
 */
const play = (from: AliasGame, ...moves: AliasMove[]) =>
  moves.reduce((reached, move) => moveAliasGame(reached, move, 5000, 'table-1'), from);
const start: AliasMove = { move: 'start', startedAt: 1000 };
const running = play(game, start);

/** The game at the end of its last main turn. */
const afterMainTurns = (guessed: number[]): AliasGame => ({
  ...game,
  turn: 5,
  phase: 'turn-result',
  turns: game.turns.map((turn, index) => ({ ...turn, marks: Array(guessed[index]).fill('correct') })),
});
/**
 * The partner has 4 + 4 + 4 = 12 words and "me" has 7 + 1 + 4 = 12.
 */
const tied = afterMainTurns([4, 7, 4, 1, 4, 4]);

test('the id of a game decides on its words', () => {
  // Each turn opens with word 0 of its set: the seed shuffles the sets, not the words inside them.
  expect(game.turns.map(({ words }) => words[0])).toEqual(['16-0', '12-0', '51-0', '26-0', '15-0', '49-0']);
  // Of these four only two words are left: "УЮТ" repeats "Уют", and "7-7" is a built-in word. One
  // goes into each odd turn.
  const dealt = newAliasGame('table-1', 'me', [' Уют', 'кот', 'УЮТ', '7-7']);
  const own = dealt.turns.map(({ own: places, words }) => places.map((place) => [place, words[place]]));
  expect(own).toEqual([[], [[4, 'Уют']], [], [[1, 'Уют']], [], [[9, 'кот']]]);
  // With no own word left, no random number is spent on places, so the deal equals the one without
  // own words.
  expect(newAliasGame('table-1', 'partner', ['7-7'])).toEqual(game);
  expect(validAliasGame(dealt)).toBe(true);
});

test('a turn ends with its last word or with its minute', () => {
  const mark = (position: number, elapsedMs = 20_000): AliasMove => ({
    move: 'correct',
    position,
    elapsedMs,
  });
  // 59,999 ms is the last moment at which a mark still counts.
  const half = play(running, mark(0), { move: 'skip', position: 1, elapsedMs: 59_999 });
  expect(half.turns[0]?.marks).toEqual(['correct', 'skip']);
  // Two words are marked by now, so position 2 is the only one that can be marked next. The
  // timeout comes a millisecond early, and NaN can't be stored as a time.
  const refused: AliasMove[] = [
    start,
    { move: 'next' },
    { move: 'timeout', elapsedMs: 59_999 },
    mark(1),
    mark(3),
    { move: 'skip', position: 2, elapsedMs: Number.NaN },
    { move: 'timeout', elapsedMs: null as unknown as number },
  ];
  for (const move of refused) expect(play(half, move)).toBe(half);

  // At exactly 60,000 ms the turn ends and the third word isn't marked, though its position is
  // right.
  const late = play(half, mark(2, 60_000));
  expect(late).toMatchObject({
    phase: 'turn-result',
    turns: [{ marks: ['correct', 'skip'], elapsed: 60_000 }, {}, {}, {}, {}, {}],
  });
  // The tenth mark ends the turn without a timeout, and `elapsed` is the time of that mark.
  const all = play(running, ...Array.from({ length: 10 }, (_, position) => mark(position)));
  expect(all).toMatchObject({ phase: 'turn-result', turn: 0 });
  expect(all.turns[0]?.elapsed).toBe(20_000);
  expect(aliasScores(all)).toEqual({ me: 0, partner: 10 });
  expect(play(all, { move: 'next' })).toMatchObject({ phase: 'ready', turn: 1 });
  // Without a time of its own, a move counts by the clock.
  expect(moveAliasGame(running, { move: 'timeout' }, 61_000, '').phase).toBe('turn-result');
});

test('the better one wins after six turns', () => {
  // 15 words against 12, so "next" completes the game and adds no blitz.
  const won = play(afterMainTurns([5, 4, 5, 4, 5, 4]), { move: 'next' });
  expect(won).toMatchObject({ phase: 'complete', winner: 'partner', turn: 5 });
  expect(play(won, { move: 'next' }, start)).toBe(won);
});

test('equals explain one more word each until one is faster', () => {
  // Each entry plays one blitz turn, the partner's first. `null` skips the word, which counts as
  // an endless time, however early the skip came.
  const blitz = (from: AliasGame, ...times: (number | null)[]) =>
    times.reduce<AliasGame>(
      (reached, elapsedMs) =>
        play(
          reached,
          { move: 'next' },
          start,
          elapsedMs === null
            ? { move: 'skip', position: 0, elapsedMs: 1 }
            : { move: 'correct', position: 0, elapsedMs },
        ),
      from,
    );
  expect(aliasNeedsBlitz(tied)).toBe(true);
  // After the partner's word alone, "me" still has to explain one, so no new pair of turns is due.
  expect(aliasNeedsBlitz(blitz(tied, 3000))).toBe(false);

  // Two skipped words are equal, so another pair follows.
  const equal = blitz(tied, null, null);
  expect(aliasNeedsBlitz(equal)).toBe(true);
  const again = blitz(equal, 3000, 2999);
  // Four different words: the second pair is drawn with another turn number in its seed, and
  // leaves out what has come up.
  expect(again.turns.slice(6).flatMap(({ words }) => words)).toEqual(['99-9', '74-3', '19-2', '76-1']);
  expect(aliasNeedsBlitz(again)).toBe(false);
  // Blitz words decide by time alone and add nothing to the scores.
  expect(aliasScores(again)).toEqual(aliasScores(tied));
  expect(aliasPerson(again)).toBe('me');
  // 2999 ms beats 3000 ms by one, so "me" wins.
  expect(play(again, { move: 'next' })).toMatchObject({ phase: 'complete', winner: 'me' });
  expect(play(blitz(tied, 3000, null), { move: 'next' }).winner).toBe('partner');
});

test('a stored game has to be whole', () => {
  expect(validAliasGame(JSON.parse(JSON.stringify(running)))).toBe(true);
  // Changes the same fields in all turns of the running game.
  const withTurn = (fields: Partial<Record<keyof AliasTurn, unknown>>) => ({
    turns: running.turns.map((turn) => ({ ...turn, ...fields })),
  });
  // Each entry breaks one rule: a complete game needs a winner, a running turn its start, `turn`
  // has to point at a turn, and an own place has to lie within the ten words, 0 to 9.
  const broken: object[] = [
    { first: 'system' },
    { phase: 'over' },
    { phase: 'complete' },
    { turn: 6 },
    { turn: 0.5 },
    { turns: running.turns.slice(1) },
    withTurn({ words: [] }),
    withTurn({ words: ['one'], marks: ['skip', 'skip'] }),
    withTurn({ marks: ['maybe'] }),
    withTurn({ own: [10] }),
    withTurn({ startedAt: null }),
    withTurn({ startedAt: undefined }),
    withTurn({ elapsed: 60_001 }),
  ];
  // The fields stand on both sides so that a failure shows which case it was.
  for (const fields of broken)
    expect([fields, validAliasGame({ ...running, ...fields })]).toEqual([fields, false]);
});
