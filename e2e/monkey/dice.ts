import { createHash } from 'node:crypto';

export type Dice = ReturnType<typeof createDice>;

/** The same seed gives the same throws. */
export function createDice(seed: string) {
  let throws = 0;
  const next = () => createHash('sha1').update(`${seed}:${throws++}`).digest().readUInt32BE() / 2 ** 32;

  /** The heavier, the likelier. Of nothing it picks nothing. */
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
