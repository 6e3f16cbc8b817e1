/**
 * The seed of all random numbers, so that a journey draws the same cards whenever it is run. `JOURNEY_CHANCE=2` gives
 * others.
 */
const CHANCE = Number(process.env.JOURNEY_CHANCE || 1);
if (!Number.isInteger(CHANCE))
  throw new Error(`JOURNEY_CHANCE is no whole number: ${process.env.JOURNEY_CHANCE}`);

/** Gives each phone its own series of random numbers: two phones with the same ones would make the same ids. */
export const setChance = (phone: number) => `{
  let state = ${CHANCE * 1000 + phone};
  Math.random = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}`;
