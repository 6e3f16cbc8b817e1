export type Particle = {
  fromLeft: boolean;
  /** From 0 to 1: how far and how long it flies, and how much it turns. */
  seed: number;
  /** From 0 to 1: how high it flies. */
  drift: number;
  color: string;
  round: boolean;
  /** From the start of the burst, in ms. */
  delay: number;
  duration: number;
};

const COLOURS = ['#FF554D', '#F4C4B8', '#F0AE52', '#F9E9D9', '#C96B8C'] as const;
const COUNT = 88;

/** How long the first pieces wait, in ms, so that they don't fly before the screen has appeared. */
const PAUSE = 330;

export const particles: readonly Particle[] = Array.from({ length: COUNT }, (_, index) => {
  const seed = ((index * 37) % 101) / 100;
  const secondWave = index >= COUNT / 2 ? 220 : 0;
  return {
    fromLeft: index % 2 === 0,
    seed,
    drift: ((index * 19) % 47) / 47,
    color: COLOURS[index % COLOURS.length] ?? COLOURS[0],
    round: index % 5 === 0,
    delay: PAUSE + (index % 7) * 22 + secondWave,
    duration: 2200 + seed * 500,
  };
});

export const burstDuration = Math.max(...particles.map(({ delay, duration }) => delay + duration));
