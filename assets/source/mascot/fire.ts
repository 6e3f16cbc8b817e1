import { blurred, moved, oval, shape } from '@/assets/source/paint';

/** One flame, 300 high, its root at the origin: a round belly, a tip that sways, a lick at its side. */
const FLAME = [
  'M0 0C-56 0 -84 -42 -78 -88C-75 -116 -60 -134 -62 -168C-44 -156 -36 -142 -32 -126',
  'C-40 -190 26 -218 10 -300C66 -262 58 -204 66 -164C72 -136 84 -116 82 -82C80 -36 52 0 0 0Z',
].join('');
const DROP = 'M0 0C-16 0 -20 -18 -12 -30C-6 -40 2 -46 0 -62C20 -44 24 0 0 0Z';

/** Root, lean in degrees, width and height; a negative width sways the other way. The roots hide behind the heart. */
const FLAMES = [
  [280, 470, -24, 1.2, 1.12],
  [850, 470, 21, 1.3, 1.08],
  [310, 390, -13, 1.6, 1.08],
  [815, 390, 12, 1.6, 1.02],
  [400, 370, -4, 1.8, 1.14],
  [715, 370, 6, 1.9, 1.1],
  [555, 420, 0, 2.3, 1.39],
] as const;

const DROPS = [
  [165, 110, -14, 0.8],
  [300, 60, -6, 0.7],
  [850, 66, 8, 0.75],
  [990, 150, 14, 0.65],
] as const;

/** The fire that burns behind the heart. Each colour is laid over all flames, so that they melt into one. */
export function fire(): string {
  const layer = (colour: string, size: number) =>
    FLAMES.map(([x, y, lean, width, height]) =>
      moved(shape(FLAME, colour), x, y, lean, width * size ** 1.4, height * size),
    ).join('');
  return (
    oval(562, 290, 420, 140, '#FF7A2E', `opacity=".35" ${blurred(30)}`) +
    layer('#FF7426', 1) +
    layer('#FFB240', 0.86) +
    layer('#FFE9A0', 0.7) +
    DROPS.map(([x, y, lean, size]) => moved(shape(DROP, '#FFA23A'), x, y, lean, size)).join('')
  );
}
