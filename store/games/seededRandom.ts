import { hashCharacters } from '@/domain/base/hash';
import type { RandomSource } from '@/domain/recommendation/randomDraws';

/**
 * Seeded random numbers, the same on both phones and the server: the seed is a text that all of them know, such as
 * the game's id.
 */

/** A source for many draws, by the algorithm Mulberry32. */
export function seededRandom(seed: string): RandomSource {
  let state = hashCharacters(seed);
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A source for a single draw: it gives the same number at every call. */
export function randomFor(seed: string): RandomSource {
  const draw = hashCharacters(seed) / 2 ** 32;
  return () => draw;
}
