import { createHash } from 'node:crypto';

export type Dice = ReturnType<typeof createDice>;

/** A seeded random number generator: the same seed gives the same throws. */
export function createDice(seed: string) {
  let throws = 0;
  const next = () => createHash('sha1').update(`${seed}:${throws++}`).digest().readUInt32BE() / 2 ** 32;

  /** A weighted choice: the heavier, the likelier. Undefined when there is nothing to choose from. */
  function pick<Item>(items: readonly Item[], weight: (item: Item) => number = () => 1): Item | undefined {
    let left = next() * items.reduce((sum, item) => sum + weight(item), 0);
    return items.find((item) => {
      left -= weight(item);
      return left < 0;
    });
  }

  return {
    pick,
    chance: (share: number) => next() < share,
    between: (least: number, most: number) => Math.round(least + next() * (most - least)),
  };
}
