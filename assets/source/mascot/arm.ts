import { blurred, group, moved, shape, stroke, within } from '@/assets/source/paint';
import type { Point } from '@/assets/source/vector';

const SLEEVE = '#FFC2B0';
const WOOL = '#FFF5E8';
const WOOL_SHADE = '#F3C9B8';

/** A mitten's outline: its wrist is at the origin, its fingers point to the right, and its thumb is above. */
export const MITTEN =
  'M0 -13C4 -15 7 -17 9 -22C13 -36 31 -33 28 -19C46 -22 58 -12 58 2C58 16 45 23 30 22C18 22 8 18 0 13Z';

/** An arm is a quadratic curve from the shoulder to the wrist. `bend` is its control point. */
export interface Arm {
  curve: readonly [shoulder: Point, bend: Point, wrist: Point];
  /** Puts the thumb on the other side of the hand. */
  flip?: boolean;
  /** A drawing of the thing that the mitten holds. It stands upright, and the hand closes round its origin. */
  grips?: string;
}

export const mirrored = ({ curve: [shoulder, bend, wrist], flip }: Arm): Arm => ({
  curve: [
    [-shoulder[0], shoulder[1]],
    [-bend[0], bend[1]],
    [-wrist[0], wrist[1]],
  ],
  flip: !flip,
});

export const both = (right: Arm) => [mirrored(right), right];

export const woollen = (d: string) =>
  within([d], shape(d, WOOL_SHADE) + shape(d, WOOL, `transform="translate(0 -5)" ${blurred(2.5)}`));

/**
 * A mitten closed round a thing. The palm lies behind the thing, the fingers curl round it from the far side, and the
 * thumb closes the ring.
 */
const fist = (thing: string) =>
  shape('M0 -14C10 -26 44 -26 48 -4C50 22 14 28 0 14Z', WOOL_SHADE) +
  moved(thing, 31, 0, 24) +
  woollen('M0 -14C8 -18 14 -8 14 2C14 12 10 18 0 14Z') +
  [
    'M44 -18C62 -14 60 22 38 25C22 27 12 20 15 9C17 0 30 2 34 -4Z',
    'M2 -14C10 -28 34 -29 45 -20C52 -12 44 -3 35 -6C24 -9 18 0 4 2Z',
  ]
    .map((d) => shape(d, 'none', 'stroke="#DDA592" stroke-width="3.5"') + woollen(d))
    .join('');

export function mitten({ curve: [, bend, wrist], flip, grips }: Arm): string {
  const turn = (Math.atan2(wrist[1] - bend[1], wrist[0] - bend[0]) * 180) / Math.PI;
  const cuff = '<rect x="-8" y="-18" width="13" height="36" rx="6.5" fill="#FFD06E"/>';
  return moved((grips ? fist(grips) : woollen(MITTEN)) + cuff, ...wrist, turn, 1, flip ? -1 : 1);
}

/** A sleeve grows wider towards its cuff: an even one looks like a noodle. */
export function arm(pose: Arm): string {
  const [shoulder, bend, wrist] = pose.curve;
  const line = [0, 0.2, 0.4, 0.6, 0.8, 1].map((t) => {
    const at = (axis: 0 | 1) =>
      (1 - t) ** 2 * shoulder[axis] + 2 * (1 - t) * t * bend[axis] + t * t * wrist[axis];
    return `${at(0)} ${at(1)} ${21 + 10 * Math.sqrt(t)}`;
  });
  return stroke(line.join(), SLEEVE) + mitten(pose);
}

/** The shadow that a thing in front of the heart throws on it. */
export const shadow = (content: string) =>
  group(content, 'transform="translate(2 7)" opacity=".22" style="filter:brightness(0) blur(4px)"');
