import { form, group, moved, shape, sprayed, stroke, within } from '@/assets/source/paint';
import { brush, type Point, through } from '@/assets/source/vector';
import { INK, RED, type Skin } from './body';

const CREAM = '#FFF0DF';

export interface Eye {
  /** Where it looks, each from -1 to 1. */
  look?: Point;
  /** How far the upper lid comes down, at its inner and its outer end: 0 is open, 1 shut. */
  lid?: readonly [inner: number, outer: number];
  /** The lower lid, pushed up by a smile. */
  under?: number;
  /** Shut, as an arc: 1 laughs, -1 dreams. */
  shut?: 1 | -1;
  pupil?: number;
}

const BALL = through('0 -42, 25 -31, 35 0, 27 30, 0 41, -27 31, -35 2, -25 -30');
const SOCKET = through('0 -46, 29 -34, 39 0, 30 33, 0 45, -30 33, -39 2, -29 -33');

/** An eye about its own centre, 72 wide and 84 high. `side` is 1 for the one on the right. */
function eye(
  { look = [0, 0], lid = [0.24, 0.18], under = 0, shut, pupil = 1 }: Eye,
  side: 1 | -1,
  skin: Skin,
) {
  if (shut) {
    const arc = shut * 17;
    const lash = (x: number, y: number, dx: number, dy: number) =>
      brush(`${x} ${y} 5, ${x + dx} ${y + dy} 1.5`);
    return (
      stroke(
        `-32 ${arc * 0.7} 4, -18 ${-arc * 0.45} 9, 1 ${-arc * 0.85} 10, 19 ${-arc * 0.4} 9, 32 ${arc * 0.7} 4`,
        INK,
      ) + (shut < 0 ? shape(lash(side * 29, -7, side * 12, 6) + lash(side * 20, 7, side * 9, 10), INK) : '')
    );
  }
  const [inner, outer] = [lid[0] * 84 - 42, lid[1] * 84 - 42];
  const [l, r] = side === 1 ? [inner, outer] : [outer, inner];
  const middle = (l + r) / 2;
  const [x, y] = [look[0] * 14 - side * 5, look[1] * 15 + 5];
  const low = 46 - under * 44;
  return within(
    [`M-60 -80H60V${low + under * 40}Q0 ${low - under * 84} -60 ${low + under * 40}Z`],
    within(
      [BALL],
      shape(BALL, CREAM) +
        shape(`M-40 -60H40V${r + 13}Q0 ${middle + 4} -40 ${l + 13}Z`, '#D9A79B', 'opacity=".6"') +
        `<ellipse cx="${x}" cy="${y}" rx="${22 * pupil}" ry="${25 * pupil}" fill="${INK}"/>` +
        `<ellipse cx="${x + 3}" cy="${y + 13 * pupil}" rx="${11 * pupil}" ry="${6 * pupil}" fill="#8A2A38" opacity=".7"/>` +
        `<ellipse cx="${x - 7}" cy="${y - 9}" rx="${7 * pupil}" ry="${8 * pupil}" fill="#FFFDF8"/>`,
    ) +
      within(
        [SOCKET],
        shape(`M-60 -60H60V${r}Q0 ${middle - 13} -60 ${l}Z`, skin.shade) +
          shape(`M-60 -60H60V${r - 15}Q0 ${middle - 27} -60 ${l - 15}Z`, skin.light, sprayed(skin.light, 5)) +
          stroke(
            `-42 ${l + 1} 5, -20 ${(l * 3 + r) / 4 - 5} 7, 0 ${middle - 6} 7.5, 20 ${(l + r * 3) / 4 - 5} 7, 42 ${r + 1} 5`,
            INK,
          ),
      ),
  );
}

const mouthful = (d: string, tongue: string, teeth: string) =>
  within([d], shape(d, '#3A0613') + shape(tongue, '#E8606A') + shape(teeth, CREAM));

const MOUTHS = {
  /** Not a smile. Well, almost. */
  grudging: () =>
    stroke('-22 2 3, -8 5 7, 9 3 7, 23 -7 5, 28 -14 2', INK) +
    shape('M6 5C7 14 10 17 13 16C17 14 17 8 17 1Z', CREAM),
  glad: () =>
    mouthful(
      'M-30 -8C-14 -2 14 -4 31 -13C32 10 18 25 0 25C-16 25 -28 12 -30 -8Z',
      'M-18 26C-14 8 12 6 20 22L10 40H-12Z',
      'M-16 -10H16L14 3L9 11L5 4C-2 6 -10 6 -15 4Z',
    ) + stroke('-35 -12 3, -30 -7 6, -14 -3 5, 12 -5 5, 31 -12 6, 35 -18 3', INK),
  laugh: () =>
    mouthful(
      'M-44 -16C-18 -6 18 -8 44 -20C46 18 26 42 0 42C-26 42 -44 20 -44 -16Z',
      'M-28 44C-22 14 18 12 28 38L14 60H-14Z',
      'M-32 -20H32L28 3L22 14L15 6C4 9 -14 9 -29 5Z',
    ),
  content: () => stroke('-25 -7 3, -18 1 6, 0 7 7.5, 17 0 6, 24 -9 3', INK),
  sulky: () => stroke('-20 6 3, -10 0 7, 4 -2 7.5, 16 3 6, 22 9 3', INK),
  chattering: () =>
    mouthful(
      'M-30 -8C-16 -14 16 -14 30 -8C34 0 32 10 27 15C12 20 -14 20 -27 15C-33 8 -34 0 -30 -8Z',
      '',
      'M-40 -20H40V30H-40Z',
    ) +
    stroke('-31 3 4, -22 0 4, -14 6 4, -6 0 4, 2 6 4, 10 0 4, 18 6 4, 31 1 4', INK) +
    stroke('-30 -8 4, 0 -13 5, 30 -8 4, 32 4 4, 27 15 4, 0 19 5, -27 15 4, -33 4 4, -30 -8 4', INK),
  /** Teeth bared to hold something. */
  biting: () =>
    mouthful(
      'M-34 -12C-16 -4 18 -6 36 -18C38 -2 26 14 2 15C-18 16 -32 4 -34 -12Z',
      '',
      'M-34 -20H40L34 0L24 6C10 14 -14 14 -30 4Z',
    ) + stroke('-40 -17 3, -34 -11 6, 0 -4 5, 34 -17 6, 40 -24 3', INK),
};

export interface Face {
  left?: Eye;
  right?: Eye;
  /** How far each brow's inner and outer end comes down: a low inner end is the temper. */
  brows?: Record<'left' | 'right', readonly [inner: number, outer: number]>;
  mouth?: keyof typeof MOUTHS;
}

export function face(
  { left = {}, right = {}, brows = { left: [14, 0], right: [10, -10] }, mouth = 'grudging' }: Face,
  skin = RED,
) {
  const brow = (side: 1 | -1, [inner, outer]: readonly [number, number]) =>
    stroke(
      `${14 * side} ${-60 + inner} 6, ${33 * side} ${-69 + (inner + outer) / 2} 11, ${56 * side} ${-65 + outer} 9, ${74 * side} ${-54 + outer} 2.5`,
      INK,
    );
  const blush = (x: number, y: number) =>
    form(
      `${x - 27} ${y}, ${x} ${y - 15}, ${x + 27} ${y}, ${x} ${y + 15}`,
      skin.blush,
      sprayed(skin.blush, 9),
    );
  return group(
    blush(-92, 42) +
      blush(92, 38) +
      moved(eye(left, -1, skin), -36, 0, -2) +
      moved(eye(right, 1, skin), 35, -4, 3, 0.93) +
      brow(-1, brows.left) +
      brow(1, brows.right) +
      moved(MOUTHS[mouth](), 2, 63),
  );
}
