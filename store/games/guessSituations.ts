import { fields, isWritten, listOf } from '@/domain/base/shapes';
import type { GuessSituation } from '@/domain/catalogue/types';
import { type RandomSource, shuffled } from '@/domain/recommendation/randomDraws';

export { seededRandom as guessRandom } from './seededRandom';

/** What "Кто из нас" is played with: ten situations out of a collection. */
export const GUESS_ROUNDS = 10;

const allDifferent = (texts: string[]) => new Set(texts).size === texts.length;

const isSituation = fields<GuessSituation>({
  id: isWritten,
  prompt: isWritten,
  discussion: isWritten,
  options: (value) => listOf(isWritten, 2, 4)(value) && allDifferent(value as string[]),
});

function areSituations(value: unknown, most?: number): value is GuessSituation[] {
  if (!listOf(isSituation, GUESS_ROUNDS, most)(value)) return false;
  return allDifferent((value as GuessSituation[]).map(({ id }) => id));
}

/** Whether the list can be that of a game, which has exactly `GUESS_ROUNDS` situations. */
export function validGuessSituations(list: unknown): list is GuessSituation[] {
  return areSituations(list, GUESS_ROUNDS);
}

/** Whether a collection has enough situations for a game. */
export function validGuessCollectionSituations(list: unknown): list is GuessSituation[] {
  return areSituations(list);
}

/** Copies the situations for a new game. If there are exactly ten, they keep the order in which they were written. */
export function selectGuessSituations(
  situations: readonly GuessSituation[],
  random: RandomSource = Math.random,
): GuessSituation[] {
  const order = situations.length > GUESS_ROUNDS ? shuffled(situations, random) : situations;
  return order.slice(0, GUESS_ROUNDS).map((situation) => ({ ...situation, options: [...situation.options] }));
}
