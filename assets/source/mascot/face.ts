import { blurred, moved, oval, shape, stroke, within } from '@/assets/source/paint';
import { INK, type Skin, spark } from './body';

const line = (d: string, width: number) =>
  shape(d, 'none', `stroke="${INK}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`);

const BALL = 'M-25 0A25 27 0 1 1 25 0A25 27 0 1 1 -25 0Z';

const ball = (wet = '') =>
  within([BALL], shape(BALL, INK) + oval(2, 24, 19, 13, '#93304E', blurred(4)) + wet) +
  oval(-7, -9, 10, 10.5, '#FFFFFF') +
  oval(10, 9, 4.2, 4.2, '#FFFFFF');

/** The kinds of eyes, each drawn about its own centre. `side` is 1 for the right eye, and -1 for the left one. */
const EYES = {
  open: () => ball(),
  pleading: () => moved(ball(stroke('-19 15 2, 0 23 7, 19 15 2', '#CFEFFF')), 0, 0, 0, 1.12),
  starry: () =>
    moved(shape(BALL, INK), 0, 0, 0, 1.14) +
    moved(spark('#FFF3C4'), -2, -3, 0, 0.82) +
    oval(14, 15, 4, 4, '#FFFFFF'),
  laughing: () => line('M-22 9C-16 -15 16 -15 22 9', 10),
  dreaming: () => line('M-22 0C-14 18 14 18 22 0', 9),
  winking: (side: number) => moved(line('M21 -12Q-4 -12 -19 6Q2 2 21 10', 9), 0, 0, 0, side, 1),
};

const open = (d: string, tongue: number) =>
  within([d], shape(d, '#520C26') + oval(1, tongue, 16, 12, '#FF96A0'));

/** The kinds of mouths. The origin of each is the middle of its upper lip. */
const MOUTHS = {
  content: line('M-17 3Q0 21 17 3', 7),
  pleased: line('M-23 6C-14 28 14 28 23 6', 8),
  sly: line('M-15 9Q6 20 20 0', 7),
  glad: open('M-19 -1Q0 6 19 -1Q25 -2 24 5C19 36 -19 36 -24 5Q-25 -2 -19 -1Z', 27),
  laughing: open('M-23 -3Q0 1 23 -3Q29 -3 28 4C24 42 -24 42 -28 4Q-29 -3 -23 -3Z', 30),
  beaming: open('M-28 0Q0 6 28 0Q36 -1 34 8C28 46 -28 46 -34 8Q-36 -1 -28 0Z', 34),
  trembling: line('M-18 12Q-13 2 -7 7Q0 13 7 7Q13 2 18 12', 6),
};

export interface Face {
  eyes: keyof typeof EYES;
  rightEye?: keyof typeof EYES;
  mouth: keyof typeof MOUTHS;
  /** How far the brows are lifted, and by how many degrees their inner ends rise. */
  brows?: readonly [lift: number, slope: number];
}

export function face(
  { eyes, rightEye = eyes, mouth, brows: [lift, slope] = [0, 10] }: Face,
  skin: Pick<Skin, 'blush'>,
) {
  const half = (side: number, eye: keyof typeof EYES) =>
    oval(side * 91, 36, 22, 14, skin.blush, blurred(3.5)) +
    moved(EYES[eye](side), side * 57, 4) +
    moved(line('M-10 1Q0 -6 10 1', 5.5), side * 60, -41 - lift, side * slope);
  return half(-1, eyes) + half(1, rightEye) + moved(MOUTHS[mouth], 0, 28);
}
