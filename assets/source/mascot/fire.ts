import { moved, oval, shape } from '@/assets/source/paint';

/**
 * Tongues of flame, each 300 high with its root at the origin. Their shapes differ: a row of equal ones looks like a
 * crown.
 */
const TONGUES = {
  forked:
    'M0 0C-56 0 -80 -42 -72 -88C-68 -116 -48 -134 -58 -178C-36 -162 -28 -146 -26 -124C-36 -196 34 -214 4 -300C66 -256 44 -208 52 -170C58 -140 78 -120 76 -82C74 -36 52 0 0 0Z',
  winding:
    'M0 0C-50 0 -64 -44 -50 -88C-38 -126 -6 -146 -14 -190C-22 -234 -10 -272 22 -300C6 -256 22 -234 36 -200C50 -166 38 -146 50 -112C70 -54 50 0 0 0Z',
  torn: 'M0 0C-50 0 -66 -50 -52 -96C-40 -140 0 -170 -22 -232C10 -210 22 -180 20 -146C34 -156 40 -172 40 -188C76 -120 76 0 0 0ZM-8 -244C-22 -262 -6 -276 -10 -300C12 -280 10 -254 -8 -244Z',
};

/**
 * The root at `x` and `y`, the lean in degrees, and factors for width and height. A negative width mirrors the flame.
 */
type Flame = readonly [
  kind: keyof typeof TONGUES,
  x: number,
  y: number,
  lean: number,
  width: number,
  height: number,
];

/**
 * Draws all flames in one colour, then all of them smaller in the next one, so that they melt into one fire. `bed`
 * draws what lies under the flames, in each colour.
 */
const burning = (flames: readonly Flame[], bed = (_colour: string, _size: number) => '') =>
  (
    [
      ['#F2501E', 1],
      ['#FF9226', 0.87],
      ['#FFD04E', 0.7],
      ['#FFF2B8', 0.52],
    ] as const
  )
    .map(
      ([colour, size]) =>
        bed(colour, size) +
        flames
          .map(([kind, x, y, lean, width, height]) =>
            moved(shape(TONGUES[kind], colour), x, y, lean, width * size ** 1.3, height * size),
          )
          .join(''),
    )
    .join('');

/**
 * The flames that the application animates behind the mascot in the mood `warm`. The heart and the flames of `blaze`
 * hide their roots.
 */
export const fire = () =>
  burning([
    ['winding', 290, 498, -8, -1.6, 1.24],
    ['torn', 835, 498, 6, -1.7, 1.1],
    ['winding', 400, 490, -3, 2.4, 1.5],
    ['forked', 735, 490, 3, -1.8, 1.38],
    ['forked', 560, 498, 0, 2.7, 1.65],
  ]);

/**
 * The flames at both sides of the mascot, and the fire behind it. Without these, the flames of `fire` above its head
 * would look like hair.
 */
export const blaze = () =>
  burning(
    [
      ['winding', -140, 84, -17, -0.85, 0.7],
      ['forked', 140, 80, 14, 0.7, 0.74],
      ['forked', -104, 126, -34, -0.6, 0.6],
      ['winding', 104, 126, 36, 0.75, 0.56],
    ],
    (colour, size) => oval(0, 56, 70 + 104 * size, 66 + 56 * size, colour),
  );
