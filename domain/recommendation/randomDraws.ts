import { hashCharacters } from '@/domain/base/hash';

/**
 * Gives random numbers from 0 up to 1. Two phones that use the same seed have to come to the same order, so how many
 * numbers each function here takes, and in which order, may not change.
 */
export type RandomSource = () => number;

/** A linear congruential generator. Its numbers decide what both phones offer, so they may not change. */
export function seededDraws(seed: string): RandomSource {
  let state = hashCharacters(seed);
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}

/** A random place in a list of this length. Takes one number from `random`. */
export function randomIndex(length: number, random: RandomSource): number {
  return Math.min(length - 1, Math.floor(Math.max(0, random()) * length));
}

/** A shuffled copy (Fisher–Yates). Takes one number less than there are items. */
export function shuffled<Item>(items: readonly Item[], random: RandomSource): Item[] {
  const result = [...items];
  for (let last = result.length - 1; last > 0; last -= 1) {
    const other = randomIndex(last + 1, random);
    [result[last], result[other]] = [result[other] as Item, result[last] as Item];
  }
  return result;
}

/**
 * One of the items, of which there has to be at least one: twice the weight, twice the chance. Takes one number from
 * `random`.
 */
export function weightedRecommendationPick<Item>(
  items: readonly Item[],
  weightOf: (item: Item) => number,
  random: RandomSource,
): Item {
  const weights = items.map(weightOf);
  const total = weights.reduce((sum, weight) => sum + weight, 0);
  let rest = Math.min(Math.max(random(), 0), 0.999999999) * total;
  const index = weights.findIndex((weight) => {
    rest -= weight;
    return rest < 0;
  });
  // If all weights are 0, `index` is -1, and `at(-1)` gives the last item.
  return items.at(index) as Item;
}
