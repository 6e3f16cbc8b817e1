import { blurred, group, moved, shape, within } from '@/assets/source/paint';
import type { Point } from '@/assets/source/vector';

const SLEEVE = '#FFC2B0';
const WOOL = '#FFF5E8';
const WOOL_SHADE = '#F3C9B8';

/** The wrist at the origin, pointing to the right, the thumb above. */
const MITTEN =
  'M0 -13C4 -15 7 -17 9 -22C13 -36 31 -33 28 -19C46 -22 58 -12 58 2C58 16 45 23 30 22C18 22 8 18 0 13Z';

/** One even curve, which leaves the shoulder towards `bend` and comes from there to the wrist. */
export interface Arm {
  curve: readonly [shoulder: Point, bend: Point, wrist: Point];
  /** The thumb on the other side. */
  flip?: boolean;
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

export function mitten({ curve: [, bend, wrist], flip }: Arm): string {
  const turn = (Math.atan2(wrist[1] - bend[1], wrist[0] - bend[0]) * 180) / Math.PI;
  const cuff = '<rect x="-8" y="-16" width="13" height="32" rx="6.5" fill="#FFD06E"/>';
  return moved(woollen(MITTEN) + cuff, ...wrist, turn, 0.92, flip ? -0.92 : 0.92);
}

export function arm(pose: Arm): string {
  const [shoulder, bend, wrist] = pose.curve;
  const sleeve = `stroke="${SLEEVE}" stroke-width="21" stroke-linecap="round"`;
  return shape(`M${shoulder}Q${bend} ${wrist}`, 'none', sleeve) + mitten(pose);
}

/** What a thing darkens on the heart behind it. */
export const shadow = (content: string) =>
  group(content, 'transform="translate(2 7)" opacity=".22" style="filter:brightness(0) blur(4px)"');
