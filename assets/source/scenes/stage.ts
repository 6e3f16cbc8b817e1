import { blurred, drawing, moved, shape, solid, sprayed } from '@/assets/source/paint';
import { type Line, through } from '@/assets/source/vector';

/**
 * The stage of all scenes, 1080 × 720. Cards cut them to anything between a square and a strip twice as wide as
 * high, so what matters stands in the middle, between 120 and 600 from the top.
 */
export const stage = (content: string) => drawing([0, 0, 1080, 720], content + vignette());

const vignette = () =>
  shape(
    'M-200 -200H1280V920H-200ZM540 -60C900 -60 1110 120 1110 370C1110 640 880 800 540 800C200 800 -30 640 -30 370C-30 120 180 -60 540 -60Z',
    '#140A14',
    `fill-rule="evenodd" opacity=".5" ${blurred(60)}`,
  );

export const glow = (x: number, y: number, radius: number, colour: string, strength = 0.6) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${colour}" opacity="${strength}"
    style="mix-blend-mode:screen;filter:blur(${Math.round(radius * 0.4)}px)"/>`;

/** Colours one below the other, each beginning at its height and sprayed into the one above. */
export const bands = (colours: readonly (readonly [y: number, colour: string])[], soft = 34) =>
  colours
    .map(([y, colour], index) =>
      index
        ? shape(
            `M-200 ${y}C200 ${y + 14} 700 ${y - 18} 1280 ${y + 8}V1000H-200Z`,
            colour,
            sprayed(colour, soft, 1.3),
          )
        : shape('M0 0H1080V720H0Z', colour),
    )
    .join('');

/** The outline of the ground below a ridge. `line` is the ridge. */
export const land = (line: Line) => `${through(line, false)}L1140 900L-60 900Z`;

/** A flat cloud, some 320 wide, whose underside catches the light. */
export const cloud = (x: number, y: number, size: number, base: string, light: string) =>
  moved(
    solid(
      'M-150 0C-120 -16 -96 -10 -80 -20C-56 -44 -14 -40 0 -24C30 -38 66 -26 74 -10C110 -16 140 -4 170 2C60 10 -70 8 -150 0Z',
      { base, light },
      12,
      [0, 1],
    ),
    x,
    y,
    0,
    size,
  );
