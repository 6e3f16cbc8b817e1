/*
 * Composes the evening scenes from parts drawn around their own origins and placed in a space 200
 * wide and 150 high. Several scenes start with the softened halo in `dusk`, which has to stay the
 * first shape or it would veil the rest. Symmetrical parts are written as a right half and
 * mirrored by bothSides. Shapes coloured `accent` take the colour that is handed to Picture, while
 * the others keep their own.
 */
import { halo, lips, sparkle } from './motifs';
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

/**
 * Scenes for the collections for adults. They only hint, and show nothing. Their tiles are dark red, so a dark shape
 * needs something light behind it.
 */

const dusk = faint(0.55, halo);

/**
 * The halves start at x −1 rather than 0, so they overlap in the middle and leave no seam. The
 * beads come before the fills, which cover their inner edge. The lacing crosses the middle and is
 * therefore drawn once, outside bothSides and on top.
 */
const corset = bothSides(
  beads(paper, 6, 'M2-35C8-46 24-51 33-41', 5.5),
  beads(paper, 6, 'M34 38C22 37 10 42 1 51', 5.5),
  fill(coral, 'M-1-32H0C6-46 24-52 35-40C37-24 22-8 21 8C21 20 32 28 36 38C22 36 10 42 0 52H-1Z'),
  fill(berry, 'M35-40C37-24 22-8 21 8C21 20 32 28 36 38Q31 37 27 38C24 28 16 20 16 8C16-6 27-20 29-26Z'),
  line(berry, 1.6, 'M7-24Q18-14 30-25M16-19C13-8 11 0 11 8S15 28 17 39'),
  fill(plum, 'M-1-32H0L6-38C5-10 4 20 5 47L0 52H-1Z'),
  line(paper, 1.6, 'M-6-26L6-16L-6-6L6 4L-6 14L6 24L-6 34'),
);

/**
 * The coral sole and heel are painted first. The upper ends at y 31 and the sole at 34, so a strip
 * of 3 stays visible below it.
 */
const shoe = group(
  fill(coral, 'M-28-10C-24 0-23 16-23 34h4C-19 18-18 6-15 1C-7 7-4 18 0 28Q3 34 12 34H36L0 10Z'),
  fill(
    paper,
    'M-24-36C-32-28-33-16-28-9C-24-5-18-5-14-2C-5 5-2 16 2 26Q4 31 12 31H36C43 31 42 28 36 25C30 22 24 19 20 15C14 19 8 16 4 9C-3-5-10-24-24-36Z',
  ),
  line(cream, 2.4, 'M-26-16C-14-12-6 0-1 13'),
);

/**
 * Each part has its own scale and turn. The corset reaches 36 to each side, so at scale 1.06 it
 * takes up about 38 on either side of x 68 before it is turned.
 */
export const afterHours = group(
  dusk,
  place({ x: 68, y: 76, turn: -12, scale: 1.06 }, corset),
  place({ x: 146, y: 98, turn: 9, scale: 0.95 }, shoe),
  place({ x: 138, y: 36, turn: 14, scale: 0.82 }, lips),
  sparkle(gold, 168, 76, 7),
);

/**
 * The ring consists of two half arcs, because a single arc that ends where it starts draws
 * nothing. The same path is used again for the dashed stitching, which therefore runs along the
 * middle of the band. The buckle sits at y 17, the lowest point of the ring.
 */
const cuff = group(
  line(plum, 11, 'M-20 0a20 17 0 1 0 40 0a20 17 0 1 0-40 0'),
  line(cream, 1.2, 'M-20 0a20 17 0 1 0 40 0a20 17 0 1 0-40 0', [2, 4]),
  box(plum, -7, 10, 14, 14, 2),
  line(gold, 2.6, 'M-6 9.5H6V24.5H-6ZM0 17H9'),
);

/**
 * The strap ends and the bow are outside bothSides because they differ from left to right; the
 * small oval comes after the bow to cover its knot. The cuffs lie 43 to either side of x 100 with
 * opposite turns. The three links of the chain are centred on 100 too, and are painted last so
 * that they lie over the cuffs. Moving a cuff means redrawing the chain.
 */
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

/**
 * Features are given for the right half and then mirrored. A shape that crosses the middle, such
 * as a mouth, should start slightly left of 0 so that its halves join. The shade is added before
 * mirroring and lies on the right side only.
 */
const mask = (colour: string, shade: string, ...features: Shape[]) =>
  group(
    fill(colour, 'M-34-36Q-34-43-27-41Q0-33 27-41Q34-43 34-36C38 6 24 44 0 46C-24 44-38 6-34-36Z'),
    fill(shade, 'M22-39.6L27-41Q34-43 34-36C38 6 24 44 0 46C18 32 26 0 22-39.6Z'),
    bothSides(...features),
  );

/**
 * The ribbons are painted before both masks, so their inner ends are hidden. The plum mask has the
 * corners of its mouth turned down, to y 30 from 24; the pale one in front has them raised to 12.
 * The tear is added outside `mask`, since inside it would be mirrored onto the other cheek.
 */
export const masks = group(
  dusk,
  line(gold, 2.6, 'M162 58C180 66 164 84 178 98M42 44C20 50 38 72 20 84'),
  place(
    { x: 128, y: 86, turn: 16 },
    mask(
      plum,
      '#351C23',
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
      accent,
      fill(plum, 'M7-6C10-18 23-18 26-6Q17-11 7-6Z'),
      line(plum, 2.2, 'M8-22Q17-29 26-21'),
      oval(accent, 17, 3, 5, 3.8),
      fill(plum, 'M-0.5 17Q10 17 18 12C16 26 8 32-0.5 32Z'),
    ),
  ),
  sparkle(gold, 140, 24, 8),
);

/** A head seen from the side. It looks to the right, and its lips are at the origin. */
const profile = (colour: string) =>
  fill(
    colour,
    'M-26-52C-12-52-5-43-4-32Q-5-26-3-22L3.5-12Q4-9-1.5-8Q-1-5 1.5-3Q1-1-1.5 0Q1.5 1 1 3Q0 5-3 7C-2 13-4 18-11 17.5L-22 16C-26 22-26 30-24 38L-52 34C-46 22-46 10-52 0C-66-20-56-52-26-52Z',
  );

/** The shoulders of the left person in `kiss`. They end at the edge of the heart behind the two people. */
const shoulders = 'M0 71C-15 62.5-35 51.3-51.2 36.4C-42 30-36 22-39 0L-18 10C-19 32 0 38 0.5 54Z';

/**
 * Uses the coordinates of `profile`, so it has to be placed together with the head.
 */
const closedEye = line(cream, 1.8, 'M-19-23q4 4 9 1.5');

/**
 * Both heads have their lips at the origin, so the lips still meet there although each head has
 * its own turn and scale. The shoulders stay outside those inner placements; otherwise tilting a
 * head would pull them off the edge of the heart. The flipped person is painted first and ends up
 * behind the other.
 */
export const kiss = group(
  place(
    { x: 100, y: 75, scale: 0.93 },
    fill(coral, 'M0 71C-30 54-80 26-80-20C-80-64-18-74 0-46C18-74 80-64 80-20C80 26 30 54 0 71Z'),
    faint(0.45, oval(gold, 0, 0, 43)),
    flipped(
      fill(plum, shoulders),
      place(
        { y: -0.5, turn: 4, scale: 0.78 },
        profile(plum),
        fill(plum, 'M1-46C2-56-10-60-18-59L-16-64C-54-64-72-34-54 0L-18-38Q-6-38 1-46Z'),
        closedEye,
      ),
    ),
    fill(plum, shoulders),
    place(
      { x: -0.5, turn: -20, scale: 0.72 },
      profile(plum),
      fill(plum, 'M-4-40C-8-60-44-64-58-42C-68-26-62-4-48 8L-30 30Z'),
      oval(plum, -68, -38, 15),
      line(plum, 2.2, 'M-54 0C-66 8-56 16-66 24'),
      line(gold, 3.5, 'M-53-47Q-61-38-62-26'),
      oval(gold, -33, 0, 3.5),
      closedEye,
    ),
  ),
  sparkle(gold, 166, 118, 8),
  sparkle(paper, 32, 112, 6),
);

/** Lingerie on a tailor's dummy. */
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

/** A person seen from behind, in front of a low sun. */
export const silhouette = group(
  oval(coral, 100, 76, 68),
  faint(0.3, oval(gold, 100, 76, 54)),
  place(
    { x: 101, y: 80 },
    fill(cream, 'M-15-10C-22-18-32-30-35-39Q-36-43-32-45L-9-56L-7-51L-27-40C-22-33-17-28-11-25Z'),
    fill(cream, 'M13-23Q20-23 22-16C25-6 26 2 26 8L33 34Q33 39 30 38L20 10L14-8Z'),
    fill(cream, 'M-4-40H5C4-28 8-26 15-23L16-10L10 14H-12L-16-10L-14-25Q-4-25-4-40Z'),
    line(clay, 1.2, 'M0-21Q1-12-1-3'),
    place(
      { y: -43, turn: 12 },
      oval(plum, 0, 0, 10, 11.5),
      oval(plum, 0, -14, 6.5, 5.5),
      line(gold, 1.6, 'M-4-10h8'),
    ),
    line(plum, 1.4, 'M-10-25L-13-8M11-24L12-8'),
    fill(
      plum,
      'M-16.5-12Q-9-3-1 7Q7-3 16-12C16 0 9 7 10 15C13 25 25 30 24 44Q23 54 25 59A68 68 0 0 1-23 60.3C-17 48-22 38-18 27C-10 13-13 4-16.5-12Z',
    ),
    beads(paper, 2, 'M-13.5-5Q-7 2-1 11Q6 2 13-5M-19 55Q2 63 21 54', 3.4),
    line(mauve, 2, 'M7 23Q18 32 16 46M-7 27Q-11 36-9 48'),
  ),
  sparkle(gold, 178, 116, 8),
  sparkle(paper, 24, 40, 6),
);

/**
 * Uses the halo at full strength rather than `dusk`. The two accent strokes mirror each other
 * through the centre at 100, 75: the point 32, 58 answers to 168, 92.
 */
export const kissMark = group(
  halo,
  place({ x: 100, y: 74, turn: -8, scale: 2.7 }, lips),
  line(accent, 4, 'M32 58l-9-7M168 92l9 7'),
);
