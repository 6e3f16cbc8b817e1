/**
 * What the pictures of the catalogue are made of. They look like cut paper: flat shapes without outlines, a
 * shade and a gleam each, lit from the upper left. A thing is drawn around its own origin and then placed.
 */

export type Shape =
  | { d: string; colour: string; width?: number; dashes?: readonly number[] }
  | { shapes: readonly Shape[]; transform?: string; opacity?: number };

export const paper = '#FFF3E5';
export const cream = '#E8C5B1';
export const clay = '#C58A77';
export const gold = '#F2B263';
export const coral = '#E97069';
export const berry = '#BE4852';
export const mauve = '#795056';
export const plum = '#44272E';
export const leaf = '#66784F';
/** Stands for the colour that a picture is given when it is shown. */
export const accent = 'accent';

export const fill = (colour: string, d: string): Shape => ({ d, colour });

export const line = (colour: string, width: number, d: string, dashes?: readonly number[]): Shape => ({
  d,
  colour,
  width,
  dashes,
});

/** A row of round beads along a path. Half hidden behind the edge of another shape, they look like lace. */
export const beads = (colour: string, size: number, d: string, step = size): Shape =>
  line(colour, size, d, [0.1, step]);

export const oval = (colour: string, x: number, y: number, rx: number, ry = rx): Shape =>
  fill(colour, `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0Z`);

export function box(
  colour: string,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): Shape {
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx * radius} ${dy * radius}`;
  const [across, down] = [width - 2 * radius, height - 2 * radius];
  return fill(
    colour,
    `M${x + radius} ${y}h${across}${corner(1, 1)}v${down}${corner(-1, 1)}h${-across}${corner(-1, -1)}v${-down}${corner(1, -1)}Z`,
  );
}

export const group = (...shapes: Shape[]): Shape => ({ shapes });

export const faint = (opacity: number, ...shapes: Shape[]): Shape => ({ shapes, opacity });

/** `turn` is in degrees, clockwise. */
type Place = { x?: number; y?: number; turn?: number; scale?: number };

export const place = ({ x = 0, y = 0, turn = 0, scale = 1 }: Place, ...shapes: Shape[]): Shape => ({
  shapes,
  transform: `translate(${x} ${y}) rotate(${turn}) scale(${scale})`,
});

export const turned = (degrees: number, x: number, y: number, ...shapes: Shape[]): Shape => ({
  shapes,
  transform: `rotate(${degrees} ${x} ${y})`,
});

export const flipped = (...shapes: Shape[]): Shape => ({ shapes, transform: 'scale(-1 1)' });

/** The right half of a thing, and its mirror image. */
export const bothSides = (...shapes: Shape[]): Shape =>
  group(...shapes.flatMap((shape) => [shape, flipped(shape)]));
