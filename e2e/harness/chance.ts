/** Which cards are drawn in every journey, whenever it is run. `JOURNEY_CHANCE=2` shuffles them otherwise. */
const CHANCE = Number(process.env.JOURNEY_CHANCE || 1);
if (!Number.isInteger(CHANCE))
  throw new Error(`JOURNEY_CHANCE is no whole number: ${process.env.JOURNEY_CHANCE}`);

/** Two phones need numbers of their own, since they make ids of them. */
export const setChance = (phone: number) => `{
  let state = ${CHANCE * 1000 + phone};
  Math.random = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}`;
