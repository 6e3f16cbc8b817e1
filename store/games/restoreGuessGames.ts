/*
 * Checks stored games of unknown shape in two passes, and hands on unchanged those that pass both.
 * `isGame` looks at the fields one by one, then `picksFitStage` compares them with each other: the
 * picks made so far have to agree with the current round and the stage. The second pass relies on
 * the first, since it reads `situations` and `rounds` as lists of `GUESS_ROUNDS` entries.
 */
import {
  fields,
  isFiniteNumber,
  isFlag,
  isId,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  optional,
  whole,
} from '@/domain/base/shapes';
import type { GuessGame, GuessRound, GuessStage } from '@/domain/records/games';
import { restoreRecords } from '@/store/restoreRecords';
import { GUESS_ROUNDS, validGuessSituations } from './guessSituations';

/** Reads games from a state that an older version has stored. Not in use so far: see `store/hydrate.ts`. */

export function restoreGuessGames(stored: unknown): GuessGame[] {
  return restoreRecords(stored, (value) => (isGame(value) && picksFitStage(value) ? value : undefined));
}

/**
 * The rounds only have to be records here. How high a pick may be depends on the options of its
 * own situation, so `picksFitStage` checks that.
 */
const isGame = fields<GuessGame>({
  id: isId,
  collectionId: isText,
  title: isId,
  createdAt: isFiniteNumber,
  minutes: (minutes) => isFiniteNumber(minutes) && minutes > 0,
  adult: isFlag,
  first: isPerson,
  index: whole(0, GUESS_ROUNDS - 1),
  stage: oneOf('invited', 'self-ready', 'self', 'guess-ready', 'guess', 'reveal', 'complete'),
  situations: validGuessSituations,
  rounds: listOf(isRecord, GUESS_ROUNDS, GUESS_ROUNDS),
});

type Picks = 'none' | 'actual' | 'guess' | 'both';

function picksOf({ actual, guess }: GuessRound): Picks {
  if (actual === undefined) return guess === undefined ? 'none' : 'guess';
  return guess === undefined ? 'actual' : 'both';
}

/** Which of the two picks the current round of a game on one phone has, at each stage of the game. */
const picksAt: Partial<Record<GuessStage, Picks>> = {
  'self-ready': 'none',
  self: 'none',
  'guess-ready': 'actual',
  guess: 'actual',
  reveal: 'both',
  complete: 'both',
};

const arePersons = optional(listOf(isPerson));

/**
 * Rounds before the current one need both picks and later ones none: with `index` 4, rounds 0 to 3
 * are full and 5 to 9 empty. The current round is judged by stage and mode.
 */
function picksFitStage({ situations, rounds, index, stage, mode, endedAt, nextReady }: GuessGame): boolean {
  const fitting = rounds.every((round, place) => {
    // A pick is a position in the options: with three of them, 0 to 2 or no pick at all.
    const isOption = optional(whole(0, (situations[place]?.options.length ?? 0) - 1));
    if (!isOption(round.actual) || !isOption(round.guess)) return false;
    return place === index || picksOf(round) === (place < index ? 'both' : 'none');
  });
  if (!fitting) return false;
  if (stage === 'complete' && (index !== GUESS_ROUNDS - 1 || !isFiniteNumber(endedAt))) return false;

  const picks = picksOf(rounds[index] ?? {});
  // "invited" has no entry in `picksAt`, so a game on one phone is refused at that stage.
  if (mode !== 'two-devices') return picks === picksAt[stage];
  if (!arePersons(nextReady) || !rounds.every(({ submitted }) => arePersons(submitted))) return false;
  if (stage === 'reveal' || stage === 'complete') return picks === 'both';
  // On two phones the partners pick independently, so any combination of picks is accepted at
  // these two stages. The stages that pass one phone from hand to hand are refused.
  return stage === 'invited' || stage === 'self';
}
