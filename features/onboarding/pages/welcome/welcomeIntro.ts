/** The easing: "out" only slows down at the end. The others also start slowly, "inOut" more markedly than "sine". */
type Course = 'out' | 'inOut' | 'sine';

type Track = {
  from: number;
  /** When the movement begins, in ms. */
  at: number;
  beats: readonly (readonly [to: number, duration: number, course: Course])[];
};

/**
 * The first thing that a person sees: two lines come from the edges of the screen. Where they meet, a heart rises,
 * spreads its arms, and waves. Angles are in degrees, `lift` in units of the picture.
 */
export const welcomeIntro = {
  lines: { from: 0, at: 0, beats: [[1, 1300, 'inOut']] },
  appearance: { from: 0, at: 1120, beats: [[1, 680, 'out']] },
  lift: {
    from: 26,
    at: 1120,
    beats: [
      [-9, 1100, 'out'],
      [0, 1450, 'sine'],
    ],
  },
  scale: {
    from: 0.94,
    at: 1120,
    beats: [
      [1.012, 1000, 'out'],
      [1, 1500, 'sine'],
    ],
  },
  tilt: {
    from: 0,
    at: 1300,
    beats: [
      [-1.4, 1150, 'inOut'],
      [0, 1400, 'sine'],
    ],
  },
  left: {
    from: -18,
    at: 1300,
    beats: [
      [14, 1150, 'inOut'],
      [8, 1400, 'sine'],
    ],
  },
  right: {
    from: 18,
    at: 1300,
    beats: [
      [-17, 1100, 'inOut'],
      [-9, 460, 'sine'],
      [-14, 500, 'sine'],
      [-8, 650, 'sine'],
    ],
  },
} satisfies Record<string, Track>;

/** How long the whole animation takes, in ms. */
export const WELCOME_INTRO = 4010;

function eased(time: number, course: Course): number {
  'worklet';
  if (course === 'out') return 1 - (1 - time) ** 3;
  if (course === 'sine') return (1 - Math.cos(Math.PI * time)) / 2;
  return time < 0.5 ? 4 * time ** 3 : 1 - 4 * (1 - time) ** 3;
}

/** The value of a track at this time, in ms since the animation began. */
export function valueAt({ from, at, beats }: Track, time: number): number {
  'worklet';
  let value = from;
  let left = time - at;
  for (const [to, duration, course] of beats) {
    if (left <= 0) return value;
    if (left < duration) return value + (to - value) * eased(left / duration, course);
    value = to;
    left -= duration;
  }
  return value;
}
