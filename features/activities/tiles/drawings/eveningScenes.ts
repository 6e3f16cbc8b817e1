import { halo, heart, lips, sparkle } from './motifs';
import {
  accent,
  beads,
  berry,
  bothSides,
  box,
  clay,
  coral,
  cream,
  faint,
  fill,
  flipped,
  gold,
  group,
  line,
  mauve,
  oval,
  paper,
  place,
  plum,
  type Shape,
} from './shapes';

/** For adults, by suggestion only. They stand on dark wine colours: what is dark needs something light behind it. */

const dusk = faint(0.55, halo);

const corset = bothSides(
  beads(paper, 6, 'M2-35C8-46 24-51 33-41', 5.5),
  beads(paper, 6, 'M34 38C22 37 10 42 1 51', 5.5),
  fill(coral, 'M-1-32H0C6-46 24-52 35-40C37-24 22-8 21 8C21 20 32 28 36 38C22 36 10 42 0 52H-1Z'),
  fill(berry, 'M35-40C37-24 22-8 21 8C21 20 32 28 36 38Q31 37 27 38C24 28 16 20 16 8C16-6 27-20 29-26Z'),
  line(berry, 1.6, 'M7-24Q18-14 30-25M16-19C13-8 11 0 11 8S15 28 17 39'),
  fill(plum, 'M-1-32H0L6-38C5-10 4 20 5 47L0 52H-1Z'),
  line(paper, 1.6, 'M-6-26L6-16L-6-6L6 4L-6 14L6 24L-6 34'),
);

const shoe = group(
  fill(coral, 'M-28-10C-24 0-23 16-23 34h4C-19 18-18 6-15 1C-7 7-4 18 0 28Q3 34 12 34H36L0 10Z'),
  fill(
    paper,
    'M-24-36C-32-28-33-16-28-9C-24-5-18-5-14-2C-5 5-2 16 2 26Q4 31 12 31H36C43 31 42 28 36 25C30 22 24 19 20 15C14 19 8 16 4 9C-3-5-10-24-24-36Z',
  ),
  line(cream, 2.4, 'M-26-16C-14-12-6 0-1 13'),
);

export const afterHours = group(
  dusk,
  place({ x: 68, y: 76, turn: -12, scale: 1.06 }, corset),
  place({ x: 146, y: 98, turn: 9, scale: 0.95 }, shoe),
  place({ x: 138, y: 36, turn: 14, scale: 0.82 }, lips),
  sparkle(gold, 168, 76, 7),
);

const cuff = group(
  line(plum, 11, 'M-20 0a20 17 0 1 0 40 0a20 17 0 1 0-40 0'),
  line(cream, 1.2, 'M-20 0a20 17 0 1 0 40 0a20 17 0 1 0-40 0', [2, 4]),
  box(plum, -7, 10, 14, 14, 2),
  line(gold, 2.6, 'M-6 9.5H6V24.5H-6ZM0 17H9'),
);

export const edgePlay = group(
  dusk,
  place(
    { x: 92, y: 48, turn: -6 },
    fill(berry, 'M-46-6C-56-8-62 2-72 0L-68 6L-72 12C-60 14-56 4-46 4Z'),
    fill(
      berry,
      'M52 0C54 14 60 20 58 32L64 28L70 31C70 18 60 10 56 0ZM54 0C66 4 72 12 84 10L80 5L83 0C72 2 66-2 54-3Z',
    ),
    fill(coral, 'M53-2C44-22 54-30 60-22C62-16 58-8 53-2C66-20 80-18 76-9C72-3 62-2 53-2Z'),
    bothSides(
      beads(paper, 5, 'M3 11C12 13 16 22 28 21C40 20 47 12 48 2', 5),
      fill(coral, 'M-1-19C20-23 48-22 49-2C49 12 40 21 27 21C15 21 10 9 0 9H-1Z'),
      line(plum, 2.4, 'M14-3Q25 7 37-3M18 1l-2 4M25.5 3v4.5M33 1l2 4'),
    ),
    faint(0.55, line(paper, 2.2, 'M-40-10Q-32-17-18-16')),
    oval(berry, 52, -2, 5),
  ),
  place({ x: 57, y: 108, turn: 14 }, cuff),
  place({ x: 143, y: 108, turn: -14 }, cuff),
  line(
    gold,
    2.2,
    'M80 109a6 4 20 1 0 11 4a6 4 20 1 0-11-4M94 115a6 4 0 1 0 12 0a6 4 0 1 0-12 0M109 113a6 4-20 1 0 11-4a6 4-20 1 0-11 4M89 113l7 2M104 115l7-2',
  ),
);

const mask = (colour: string, ...features: Shape[]) =>
  group(
    fill(colour, 'M-34-36Q-34-43-27-41Q0-33 27-41Q34-43 34-36C38 6 24 44 0 46C-24 44-38 6-34-36Z'),
    faint(0.13, fill(plum, 'M0-37Q14-37 27-41Q34-43 34-36C38 6 24 44 0 46Z')),
    bothSides(...features),
  );

export const masks = group(
  dusk,
  line(gold, 2.6, 'M162 58C180 66 164 84 178 98M42 44C20 50 38 72 20 84'),
  place(
    { x: 128, y: 86, turn: 16 },
    mask(
      plum,
      fill(cream, 'M7-12Q20-14 26-2Q12 2 7-12Z'),
      line(cream, 2, 'M8-24Q14-17 25-16'),
      fill(cream, 'M-0.5 15Q13 15 15 30Q8 24-0.5 24Z'),
    ),
    fill(coral, 'M21 4Q28 15 21 15T21 4Z'),
  ),
  place(
    { x: 73, y: 68, turn: -15 },
    mask(
      paper,
      fill(plum, 'M7-6C10-18 23-18 26-6Q17-11 7-6Z'),
      line(accent, 2.6, 'M8-22Q17-29 26-21'),
      oval(accent, 22, 5, 6, 4.5),
      fill(accent, 'M-0.5 17Q10 17 18 12C16 26 8 32-0.5 32Z'),
    ),
  ),
  sparkle(gold, 140, 24, 8),
);

/** It looks to the right, and its lips are at the origin. */
const profile = (colour: string) =>
  fill(
    colour,
    'M-26-52C-12-52-5-43-4-32Q-5-26-3-22L3.5-12Q4-9-1.5-8Q-1-5 1.5-3Q1-1-1.5 0Q1.5 1 1 3Q0 5-3 7C-2 13-4 18-11 17.5L-22 16C-26 22-26 30-24 38L-52 34C-46 22-46 10-52 0C-66-20-56-52-26-52Z',
  );

export const kiss = group(
  dusk,
  place(
    { x: 101, y: 77 },
    flipped(
      place(
        { turn: 9, scale: 1.04 },
        profile(clay),
        fill(
          plum,
          'M-2-42C0-54-14-60-28-58C-58-58-70-30-54 0Q-46-2-42-14Q-38-24-30-17L-26-18Q-26-30-18-38Q-10-37-2-42Z',
        ),
        line(mauve, 2, 'M-52-30Q-46-50-22-51'),
        line(plum, 2, 'M-17-23q4 3.5 8 1'),
      ),
      fill(paper, 'M-28 30L-56 21C-60 32-70 38-72 50Q-44 66-12 60C-14 46-22 40-28 30Z'),
    ),
    place(
      { x: -1, y: 1, turn: -14, scale: 0.94 },
      profile(cream),
      fill(berry, 'M-6-4L1.5-3Q1-1-1.5 0Q1.5 1 1 3Q-3 5-8 0Z'),
      faint(0.45, oval(coral, -18, -8, 7, 5.5)),
      line(plum, 2, 'M-18-23q4 4 9 1.5M-17-22l-2 2.5'),
      fill(cream, 'M-25 30C-24 42-16 50-18 62Q-46 62-70 44L-50 28Z'),
      fill(
        coral,
        'M-5-40C-8-58-44-64-60-42C-72-24-60-8-70 8C-80 24-80 38-68 46C-52 52-38 38-40 20C-41 8-34 0-33-12C-30-26-16-28-5-40Z',
      ),
      line(berry, 2, 'M-22-46C-50-40-44-14-54 4S-58 30-62 36'),
      oval(gold, -32, 0, 3),
    ),
  ),
  heart(coral, 98, 16, 0.75, -8),
);

/** On a dressmaker's form. */
export const lingerie = group(
  dusk,
  place(
    { x: 100, y: 76, turn: 4 },
    bothSides(
      fill(
        cream,
        'M-1-64H10C9-52 14-50 30-46C42-44 45-36 44-26L35-22C38-6 26 6 25 22C25 36 40 46 41 60Q20 68-1 68Z',
      ),
      line(clay, 1.6, 'M6-41Q14-44 24-41'),
      line(plum, 2.2, 'M29-45L26-22'),
      beads(plum, 5, 'M2-10C8-20 18-24 26-24Q32-20 33-15', 4.6),
      beads(plum, 6, 'M32 42Q16 44 1 55', 5.5),
      fill(plum, 'M-1-8H0C8-20 18-24 26-24Q35-20 35.5-13C33-2 26 8 25 22Q26 33 34 42Q16 44 0 56H-1Z'),
      line(coral, 1.4, 'M4-4C12 6 26 4 32-8M17 4Q13 24 20 40'),
      beads(cream, 1.8, 'M8-9Q16-18 26-18Q30-12 26-6Q18 1 10-5M16-9l8-3', 4),
      line(coral, 1.8, 'M-5 4L5 12L-5 20L5 28L-5 36L5 44M0-6C8-15 13-4 0-6L5 2'),
    ),
    oval(clay, 0, -64, 10, 3),
  ),
  sparkle(gold, 158, 62, 9),
  sparkle(paper, 42, 96, 6),
);

/** From behind, against the moon. */
export const silhouette = group(
  oval(coral, 100, 77, 64),
  faint(0.25, oval(gold, 100, 77, 50)),
  place(
    { x: 100, y: 77 },
    line(cream, 8, 'M-17-22L-38-42L-13-53M18-19L39 4L23 22'),
    fill(cream, 'M-5-42H6C5-30 10-27 19-24Q23-20 18-10L13 14H-13L-18-10Q-23-22-18-27Q-4-26-5-42Z'),
    line(clay, 1.4, 'M0-22Q2-12 0-2'),
    oval(plum, 0, -46, 11.5, 12.5),
    oval(plum, -4, -59, 6.5, 5.5),
    line(plum, 1.6, 'M-12-26L-14-9M13-25L14-9'),
    fill(
      plum,
      'M-18-13Q-8-4 0 6Q8-4 18-13C18 0 12 6 13 14C16 24 28 30 27 44L26 58.5A64 64 0 0 1-24 59.5C-20 46-23 36-18 26C-10 12-14 4-18-13Z',
    ),
    beads(paper, 2.2, 'M-15-6Q-7 1 0 10Q7 1 15-6M-20 54Q2 62 23 53', 3.6),
    line(mauve, 2, 'M9 22Q20 32 18 46M-6 26Q-10 36-8 48'),
  ),
  sparkle(gold, 172, 112, 8),
  sparkle(paper, 28, 44, 6),
);

export const kissMark = group(
  halo,
  place({ x: 100, y: 74, turn: -8, scale: 2.7 }, lips),
  line(accent, 4, 'M32 58l-9-7M168 92l9 7'),
);
