import { blurred, form, group, moved, rim, shape, sprayed, stroke, within } from '@/assets/source/paint';
import { beside, brush, type Line, type Point, type Touch, touches } from '@/assets/source/vector';

export interface Skin {
  base: string;
  light: string;
  glow: string;
  shade: string;
  deep: string;
  rim: string;
  blush: string;
}

export const RED: Skin = {
  base: '#DC2E38',
  light: '#F4543F',
  glow: '#FF8A5E',
  shade: '#A5183A',
  deep: '#6E0C2C',
  rim: '#FF9C94',
  blush: '#F9664F',
};
export const INK = '#2E0611';

export interface Build {
  /** Where the lower end points. */
  tip?: Point;
  /** How far each half is pulled up. */
  left?: number;
  right?: number;
  /** Breath: how far the cheeks bulge. */
  puff?: number;
  /** How much longer the lower half is than usual. */
  drop?: number;
}

/** The heart itself, about the point between its cheeks: some 310 wide and 250 high, and never quite even. */
export function outline({ tip = [-16, 134], left = 0, right = 0, puff = 0, drop = 1 }: Build = {}): string {
  const [x, y] = [tip[0], tip[1] * drop];
  return [
    `M6 -72C18 -100 50 ${-118 - right} 88 ${-112 - right}C134 ${-104 - right} 160 -70 ${156 + puff} -24`,
    `C${152 + puff} ${30 * drop} 112 ${66 * drop} 66 ${96 * drop}C40 ${112 * drop} ${x + 34} ${y - 4} ${x + 8} ${y}`,
    `C${x - 14} ${y + 3} -58 ${108 * drop} -84 ${84 * drop}C-124 ${48 * drop} ${-156 - puff} ${16 * drop} ${-157 - puff} -38`,
    `C-158 -88 -124 ${-124 - left} -78 ${-122 - left}C-40 ${-120 - left} -8 -102 6 -72Z`,
  ].join('');
}

export function body(build: Build = {}, skin: Skin = RED, details = ''): string {
  const d = outline(build);
  const far = (x: number, y: number) => `M-900 -900H900V900H-900Z${shifted(build, x, y)}`;
  return within(
    [d],
    shape(d, skin.base) +
      // Light from the upper left lies on both halves.
      form(
        '-150 -40, -140 -96, -86 -118, -30 -104, -20 -70, -60 -52, -110 -20, -140 20',
        skin.light,
        sprayed(skin.light, 14),
      ) +
      form('30 -96, 80 -116, 120 -96, 110 -74, 60 -72', skin.light, sprayed(skin.light, 12)) +
      form('-142 -56, -120 -100, -76 -110, -88 -92, -118 -66, -134 -30', skin.glow, sprayed(skin.glow, 8)) +
      // Shade gathers below and on the right.
      shape(far(-26, -34), skin.shade, `fill-rule="evenodd" ${sprayed(skin.shade, 12)}`) +
      shape(far(-10, -14), skin.deep, `fill-rule="evenodd" ${sprayed(skin.deep, 9)}`) +
      stroke('6 -84 26, 4 -52 14, -4 -34 2', skin.shade, sprayed(skin.shade, 6)) +
      plaster() +
      details +
      `<path d="${d}" fill="none" stroke="${rim(skin.rim)}" stroke-width="8" ${blurred(0.7)}/>`,
  );
}

/** It was broken once. It has mended. */
function plaster(): string {
  const strip = 'M-25 -8C-8 -9 8 -9 25 -8C31 -6 31 6 25 8C8 9 -8 9 -25 8C-31 6 -31 -6 -25 -8Z';
  return moved(
    shape(strip, '#6E0C2C', `transform="translate(2 4)" opacity=".5" ${blurred(2)}`) +
      within(
        [strip],
        shape(strip, '#F7CFA4') +
          shape('M-10 -12H10V12H-10Z', '#E5A87F') +
          shape('M-30 3C0 6 10 5 32 2V12H-30Z', '#C97E5F', 'opacity=".55"'),
      ) +
      [-5, 5]
        .map((x) => [-3, 3].map((y) => `<circle cx="${x}" cy="${y}" r="1.5" fill="#A85B48"/>`).join(''))
        .join(''),
    108,
    -84,
    34,
  );
}

function shifted(build: Build, x: number, y: number): string {
  return outline(build).replace(
    /(-?[\d.]+) (-?[\d.]+)/g,
    (_, px, py) => `${Number(px) + x} ${Number(py) + y}`,
  );
}

/** A short fuse, as befits this temper, with a spark at its end. */
export function fuse(
  cord: Line = '6 -66 15, 2 -98 13, 10 -126 12, 28 -136 11, 42 -128 10',
  spark = 1,
): string {
  const line = touches(cord);
  const [x, y] = line[line.length - 1] as Touch;
  return (
    within(
      [brush(line)],
      shape(brush(line), '#B5694C') +
        shape(beside(line, -0.3, -0.3, 0.4), '#F0B080') +
        shape(beside(line, 0.4, 0.3, 0.5), '#6B2A2E'),
    ) + (spark ? moved(star(), x, y, 8, spark) : '')
  );
}

export function star(): string {
  const points = (r: number, inner: number) =>
    Array.from({ length: 8 }, (_, i) => {
      const [length, angle] = [i % 2 ? inner : r, (i * Math.PI) / 4];
      return `${(Math.sin(angle) * length).toFixed(1)} ${(-Math.cos(angle) * length).toFixed(1)}`;
    });
  return group(
    `<circle r="34" fill="#FF9A4A" opacity=".55" ${blurred(12)}/>` +
      shape(
        `M${points(27, 8).join('L')}Z`,
        '#FFC266',
        'stroke="#FFC266" stroke-width="4" stroke-linejoin="round"',
      ) +
      shape(
        `M${points(16, 6).join('L')}Z`,
        '#FFF3CF',
        'stroke="#FFF3CF" stroke-width="3" stroke-linejoin="round"',
      ),
  );
}
