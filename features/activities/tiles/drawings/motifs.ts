import { berry, coral, faint, fill, group, line, oval, paper, place, plum, type Shape } from './shapes';

/** Shapes that several scenes use. */

/** The pool of light in which a scene stands. */
export const halo = faint(0.16, oval(paper, 100, 77, 64));

export const shadow = (x: number, y: number, reach: number): Shape => faint(0.16, oval(plum, x, y, reach, 5));

/** 20 wide at scale 1. */
export const heart = (colour: string, x: number, y: number, scale = 1, turn = 0): Shape =>
  place(
    { x, y, scale, turn },
    fill(colour, 'M0 9C-5 5-10 1-10-4C-10-10-2-11 0-5C2-11 10-10 10-4C10 1 5 5 0 9Z'),
  );

export const sparkle = (colour: string, x: number, y: number, radius: number): Shape =>
  place(
    { x, y, scale: radius / 10 },
    fill(colour, 'M0-10Q1.5-1.5 10 0Q1.5 1.5 0 10Q-1.5 1.5-10 0Q-1.5-1.5 0-10Z'),
  );

/** Three short strokes that fly upwards from the origin. */
export const burst = (colour: string): Shape => line(colour, 3, 'M0-7v-10M-9-4l-6-7M9-4l6-7');

export const lips = group(
  fill(coral, 'M-20 0C-13-4-9-11-4-10Q-2-10 0-7.5Q2-10 4-10C9-11 13-4 20 0C14 8 9 12 0 12S-14 8-20 0Z'),
  fill(berry, 'M-20 0C-10-1-6-3.5 0-1.5C6-3.5 10-1 20 0C10 1.5 6 3.5 0 3.5S-10 1.5-20 0Z'),
  faint(0.75, line(paper, 1.6, 'M-7 6.5Q-4 8-1 8')),
);

/** The glass stands on the origin and is 92 high. When it is turned by 15°, its wine lies level. */
export const wineGlass = group(
  fill(
    paper,
    'M-15-92H15C22-72 22-48 2-41V-8Q3-4 15-2.5Q17 0 14 0H-14Q-17 0-15-2.5Q-3-4-2-8V-41C-22-48-22-72-15-92Z',
  ),
  fill(berry, 'M-16.3-65C-6-63 4-76 15.8-74C18-58 13-46 0-45C-10-46-15-54-16.3-65Z'),
  fill(coral, 'M-16.3-65C-6-75 6-69 15.8-74C10-64-6-61-16.3-65Z'),
  faint(0.7, line(paper, 2.4, 'M-10.5-58Q-9-53-5.5-51')),
);
