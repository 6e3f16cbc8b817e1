import {
  fields,
  isFiniteNumber,
  isPerson,
  isText,
  listOf,
  oneOf,
  optional,
  whole,
} from '@/domain/base/shapes';
import { otherPerson } from '@/domain/pair/persons';
import { randomIndex, shuffled } from '@/domain/recommendation/randomDraws';
import type { AliasGame, AliasTurn } from '@/domain/records/games';
import type { Person } from '@/domain/records/pairState';
import type { AliasMove } from '@/store/actions';
import { MOST_TOGETHER, normalizeAliasWords, sameWordKey } from './ownAliasWords';
import { seededRandom } from './seededRandom';
import { aliasWordSets } from './texts/aliasWords';

/**
 * "С полуслова": in turn, one partner explains ten words in a minute and the other guesses. After six turns
 * the better one has won. When they are equal, each explains one more word, until one of them is faster.
 */

export const ALIAS_TURN_MS = 60_000;
export const MAIN_TURNS = 6;
const LAST_MAIN_TURN = MAIN_TURNS - 1;
const WORDS_A_TURN = 10;

const newTurn = (words: string[], own: number[] = []): AliasTurn => ({ words, own, marks: [] });

/** @param seed decides on the words and their order: both phones and the server deal the same ones */
export function newAliasGame(seed: string, first: Person, ownWords: readonly string[] = []): AliasGame {
  const random = seededRandom(seed);
  const sets = shuffled(aliasWordSets, random).slice(0, MAIN_TURNS);
  const builtIn = new Set(aliasWordSets.flat().map(sameWordKey));
  const own = normalizeAliasWords(ownWords, MOST_TOGETHER).filter((word) => !builtIn.has(sameWordKey(word)));

  const turns = sets.map((set, turn) => {
    if (turn % 2 === 0 || !own.length) return newTurn([...set]);
    const place = randomIndex(WORDS_A_TURN, random);
    const word = own[randomIndex(own.length, random)] as string;
    return newTurn(
      set.map((each, index) => (index === place ? word : each)),
      [place],
    );
  });
  return { first, turn: 0, phase: 'ready', turns };
}

/** The person who explains the words in this turn. */
export function aliasPerson(game: Pick<AliasGame, 'first' | 'turn'>, turn: number = game.turn): Person {
  return turn % 2 === 0 ? game.first : otherPerson(game.first);
}

/** How many words were guessed in the main turns. They count for the person who explained them. */
export function aliasScores(game: AliasGame): Record<Person, number> {
  const scores = { me: 0, partner: 0 };
  game.turns.slice(0, MAIN_TURNS).forEach(({ marks }, turn) => {
    scores[aliasPerson(game, turn)] += marks.filter((mark) => mark === 'correct').length;
  });
  return scores;
}

/** Whether the next step is a blitz: one more word for each to explain, because nobody has won yet. */
export function aliasNeedsBlitz(game: AliasGame): boolean {
  const { phase, turn } = game;
  return phase === 'turn-result' && turn >= LAST_MAIN_TURN && turn % 2 === 1 && !winnerSoFar(game);
}

/**
 * @param now the time of a move that doesn't have its own (`startedAt`, `elapsedMs`)
 * @param seed decides on the words of the blitz turns
 */
export function moveAliasGame(game: AliasGame, move: AliasMove, now: number, seed: string): AliasGame {
  const turn = game.turns[game.turn];
  if (!turn || !toldTime(move)) return game;
  switch (game.phase) {
    case 'ready':
      if (move.move !== 'start') return game;
      return { ...withTurn(game, { ...turn, startedAt: move.startedAt ?? now }), phase: 'running' };
    case 'running':
      return playTurn(game, turn, move, now);
    case 'turn-result':
      return move.move === 'next' ? nextTurn(game, seed) : game;
    case 'complete':
      return game;
    default:
      game.phase satisfies never;
      return game;
  }
}

// --- Playing the turns, and finding the winner

/** Whether the times of a move can be stored: JSON turns NaN into null, and the game couldn't be read again. */
const toldTime = fields({ startedAt: optional(isFiniteNumber), elapsedMs: optional(isFiniteNumber) });

function playTurn(game: AliasGame, turn: AliasTurn, move: AliasMove, now: number): AliasGame {
  if (move.move === 'start' || move.move === 'next' || turn.startedAt === undefined) return game;
  const elapsed = move.elapsedMs ?? now - turn.startedAt;
  // A word that is marked too late doesn't count.
  if (elapsed >= ALIAS_TURN_MS) return endTurn(game, turn, elapsed);
  if (move.move !== 'correct' && move.move !== 'skip') return game;
  if (move.position !== turn.marks.length || move.position >= turn.words.length) return game;
  const marked = { ...turn, marks: [...turn.marks, move.move] };
  const done = marked.marks.length === turn.words.length;
  return done ? endTurn(game, marked, elapsed) : withTurn(game, marked);
}

function endTurn(game: AliasGame, turn: AliasTurn, elapsed: number): AliasGame {
  const held = Math.min(Math.max(elapsed, 0), ALIAS_TURN_MS);
  return { ...withTurn(game, { ...turn, elapsed: held }), phase: 'turn-result' };
}

function withTurn(game: AliasGame, turn: AliasTurn): AliasGame {
  return { ...game, turns: game.turns.map((each, index) => (index === game.turn ? turn : each)) };
}

function nextTurn(game: AliasGame, seed: string): AliasGame {
  const winner = game.turn >= LAST_MAIN_TURN ? winnerSoFar(game) : undefined;
  if (winner) return { ...game, phase: 'complete', winner };
  const turns = aliasNeedsBlitz(game) ? [...game.turns, ...blitzPair(game, seed)] : game.turns;
  return { ...game, turns, turn: game.turn + 1, phase: 'ready' };
}

/** The one with more guessed words or, if both have as many, the one who was faster in the last two blitz turns. */
function winnerSoFar(game: AliasGame): Person | undefined {
  const { me, partner } = aliasScores(game);
  if (me !== partner) return me > partner ? 'me' : 'partner';
  if (game.turn <= LAST_MAIN_TURN || game.turn % 2 === 0) return undefined;
  const earlier = blitzTime(game.turns[game.turn - 1]);
  const later = blitzTime(game.turns[game.turn]);
  if (earlier === later) return undefined;
  return aliasPerson(game, earlier < later ? game.turn - 1 : game.turn);
}

function blitzTime(turn?: AliasTurn): number {
  return (turn?.marks[0] === 'correct' ? turn.elapsed : undefined) ?? Number.POSITIVE_INFINITY;
}

/** Two more turns with one word each, which hasn't come up in this game yet. */
function blitzPair(game: AliasGame, seed: string): AliasTurn[] {
  const random = seededRandom(`${seed}:blitz:${game.turn}`);
  const used = new Set(game.turns.flatMap(({ words }) => words));
  const words = aliasWordSets.flat();
  const unused = words.filter((word) => !used.has(word));
  const pool = unused.length < 2 ? words : unused;
  return [0, 1].map(() => newTurn(pool.splice(randomIndex(pool.length, random), 1)));
}

// --- Checking a stored game

const isTurn = fields<AliasTurn>({
  words: listOf(isText, 1, WORDS_A_TURN),
  marks: listOf(oneOf('correct', 'skip')),
  own: listOf(whole(0)),
  startedAt: optional(isFiniteNumber),
  elapsed: optional((elapsed) => isFiniteNumber(elapsed) && elapsed >= 0 && elapsed <= ALIAS_TURN_MS),
});

const isGame = fields<AliasGame>({
  first: isPerson,
  phase: oneOf('ready', 'running', 'turn-result', 'complete'),
  turns: listOf(isTurn, MAIN_TURNS),
  turn: whole(0),
});

export function validAliasGame(value: unknown): value is AliasGame {
  if (!isGame(value)) return false;
  const { phase, turns, turn, winner } = value;
  const current = turns[turn];
  if (!current || (phase === 'running' && current.startedAt === undefined)) return false;
  if (phase === 'complete' && !isPerson(winner)) return false;
  return turns.every(
    ({ words, marks, own }) => marks.length <= words.length && own.every((place) => place < words.length),
  );
}
