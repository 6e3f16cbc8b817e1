import { blurred, erased, group, shape, sprayed, within } from '@/assets/source/paint';
import { beside, brush, type Line, type Touch, touches } from '@/assets/source/vector';
import { RED, type Skin } from './body';

const PALM = '-8 0 22, 8 1 35, 22 1 43';

/**
 * Hands with their wrist at the origin and the fingers to the right, the thumb above, in the order of painting.
 * A part that comes before the palm vanishes into it, one that comes after lies on it.
 */
const HANDS = {
  open: [
    '20 13 16, 37 20 17, 48 25 15',
    '20 -12 17, 38 -19 17, 51 -25 15',
    '24 1 18, 46 1 18, 60 1 16',
    '6 -10 18, 9 -27 17, 17 -39 14',
    PALM,
  ],
  /** Laid on something, fingers close together. */
  rest: [
    '18 15 16, 33 18 17, 41 17 15',
    '18 -11 17, 36 -12 17, 46 -11 15',
    '24 2 18, 40 3 18, 50 3 16',
    PALM,
    '4 -12 15, 14 -22 16, 27 -25 14',
  ],
  /** A bowl, seen from the side. */
  cup: ['16 -6 17, 36 -10 17, 50 -22 14', '18 4 18, 40 2 18, 57 -11 15', PALM, '20 14 17, 40 13 18, 56 1 15'],
} satisfies Record<string, Line[]>;

export interface Arm {
  /** From the shoulder to the wrist. */
  line: Line;
  hand?: keyof typeof HANDS;
  /** Where the fingers point, in degrees; by default onwards from the arm. */
  turn?: number;
  /** The thumb on the other side. */
  flip?: boolean;
  size?: number;
  skin?: Skin;
  /** The shoulder lies on the heart and has to melt into it. */
  melts?: boolean;
}

interface Part {
  touched: Touch[];
  edged: boolean;
}

function parts({ line, hand = 'open', turn, flip = false, size = 1.12 }: Arm): Part[] {
  const limb = touches(line);
  const [[bx, by], [x, y]] = limb.slice(-2) as [Touch, Touch];
  const angle = turn === undefined ? Math.atan2(y - by, x - bx) : (turn * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle) * size, Math.sin(angle) * size];
  const placed = ([px, py, width]: Touch): Touch => {
    const side = flip ? -py : py;
    return [x + px * cos - side * sin, y + px * sin + side * cos, width * size];
  };
  return [
    ...HANDS[hand].map((part) => ({
      edged: part !== PALM,
      touched: touches(part).map(placed),
    })),
    { edged: false, touched: limb },
  ];
}

export function arm(pose: Arm): string {
  const skin = pose.skin ?? RED;
  const pieces = parts(pose);
  const outlines = pieces.map(({ touched }) => brush(touched));
  const along = (x: number, y: number, wide: number, fill: string, spray: number) =>
    group(
      pieces.map(({ touched }) => shape(beside(touched, x, y, wide), fill)).join(''),
      sprayed(fill, spray),
    );
  const painted = within(
    outlines,
    pieces
      .map(
        ({ touched, edged }, index) =>
          (edged ? shape(beside(touched, 0, 0, 1, 5), skin.deep) : '') +
          shape(outlines[index] ?? '', skin.base),
      )
      .join('') +
      along(0.36, 0.46, 0.5, skin.shade, 4) +
      along(-0.2, -0.26, 0.3, skin.light, 3),
  );
  const [x, y, width] = touches(pose.line)[0] as Touch;
  return pose.melts ? erased(painted, x, y, width * 0.62) : painted;
}

/** What the arm darkens on the heart behind it. */
export function shadow(pose: Arm): string {
  const skin = pose.skin ?? RED;
  const dark = parts(pose).map(({ touched }) => shape(brush(touched), skin.deep));
  const [x, y, width] = touches(pose.line)[0] as Touch;
  return erased(group(dark.join(''), `transform="translate(5 13)" opacity=".85" ${blurred(7)}`), x, y, width);
}
