import { blurred, drawing, shape, solid, sprayed } from '../paint';
import { type Line, type Point, through } from '../vector';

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

/** Light in the air. */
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

/** Everything below a ridge. */
export const land = (line: Line) => `${through(line, false)}L1140 900L-60 900Z`;

/** A flat cloud whose underside catches the light. */
export const cloud = (
  x: number,
  y: number,
  size: number,
  base: string,
  light: string,
  from: Point = [0, 1],
) => {
  const puff = `M${x - 150 * size} ${y}C${x - 120 * size} ${y - 16 * size} ${x - 96 * size} ${y - 10 * size} ${x - 80 * size} ${y - 20 * size}C${x - 56 * size} ${y - 44 * size} ${x - 14 * size} ${y - 40 * size} ${x} ${y - 24 * size}C${x + 30 * size} ${y - 38 * size} ${x + 66 * size} ${y - 26 * size} ${x + 74 * size} ${y - 10 * size}C${x + 110 * size} ${y - 16 * size} ${x + 140 * size} ${y - 4 * size} ${x + 170 * size} ${y + 2}C${x + 60 * size} ${y + 10 * size} ${x - 70 * size} ${y + 8 * size} ${x - 150 * size} ${y}Z`;
  return solid(puff, { base, light }, 12 * size, from);
};
