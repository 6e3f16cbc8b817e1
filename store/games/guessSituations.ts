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

/** Whether the list is that of a game. */
export function validGuessSituations(list: unknown): list is GuessSituation[] {
  return areSituations(list, GUESS_ROUNDS);
}

/** Whether the list is enough for a game. */
export function validGuessCollectionSituations(list: unknown): list is GuessSituation[] {
  return areSituations(list);
}

/** The situations of a new game, as copies. Exactly ten are played in the order in which they were written. */
export function selectGuessSituations(
  situations: readonly GuessSituation[],
  random: RandomSource = Math.random,
): GuessSituation[] {
  const order = situations.length > GUESS_ROUNDS ? shuffled(situations, random) : situations;
  return order.slice(0, GUESS_ROUNDS).map((situation) => ({ ...situation, options: [...situation.options] }));
}
