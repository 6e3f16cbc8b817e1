/*
 * Composes pictures as nested plain data, with nothing rendered here. Each exported scene begins
 * with the halo and lays its shapes over it from back to front, so the order of arguments decides
 * what hides what. Larger things are drawn around their own origin and then moved with `place`;
 * symmetrical pairs are drawn on the left and mirrored about x 0 before that move. Helpers have to
 * stand above the scenes that use them, because everything is built when the module loads.
 */
import { burst, halo, heart, shadow, sparkle, wineGlass } from './motifs';
import {
  accent,
  beads,
  berry,
  box,
  clay,
  coral,
  cream,
  faint,
  fill,
  flipped,
  group,
  line,
  mauve,
  oval,
  paper,
  place,
  plum,
} from './shapes';

/**
 * Scenes for the collections about tenderness. Their tiles are dusty pink, on which only very pale and very dark shapes
 * can be recognised.
 */

/** Two people close to each other, seen from behind. */
export const coupleClose = group(
  halo,
  shadow(100, 137, 68),
  place(
    { x: 120, y: 52, turn: -10 },
    box(cream, -9, 10, 18, 24, 4),
    oval(cream, 19, 5, 4, 6),
    fill(plum, 'M-19 2C-24-14-14-24-4-23Q0-28 7-27L5-23C20-22 23-8 18 4C16 14 10 20 0 20S-16 14-19 2Z'),
    line(mauve, 2, 'M-10-13Q-2-19 8-15'),
  ),
  place(
    { x: 85, y: 62, turn: 24 },
    box(cream, -7, 10, 14, 24, 4),
    oval(cream, -17, 5, 3.5, 5),
    oval(mauve, 0, 0, 18, 19),
    oval(coral, -1, -18, 8, 4),
    oval(mauve, -2, -26, 10, 8.5),
    line(plum, 1.6, 'M-10 9Q-11-4-5-12M0 13Q-2 0 0-11M10 9Q11-3 5-12'),
  ),
  beads(paper, 5, 'M40 134Q100 141 162 134', 6),
  fill(
    berry,
    'M37 133C42 112 46 90 68 83C82 79 92 84 102 80C114 72 128 72 140 78C156 86 160 112 165 133Q100 141 37 133Z',
  ),
  faint(
    0.55,
    line(coral, 7, 'M73 90Q64 110 63 131M101 88V133M130 82Q139 106 140 131M50 104Q102 112 153 100'),
  ),
  faint(0.8, line(paper, 1.6, 'M43 119Q100 128 160 117M86 90Q82 112 82 135M116 84Q120 110 120 135')),
  line(paper, 8, 'M57 91C70 78 88 88 102 81C116 73 132 71 147 84'),
  heart(paper, 158, 40, 0.9, 16),
  sparkle(paper, 42, 54, 8),
);

/**
 * The palm comes before the phone, the fingers and thumb after it, so that the hand seems to hold
 * it.
 */
export const phone = group(
  halo,
  place(
    { x: 98, y: 68, turn: -12 },
    fill(accent, 'M-20 20H30C42 28 42 44 32 60L4 66C-4 58-20 52-20 40Z'),
    box(plum, -31, -54, 62, 106, 12),
    box(paper, -26.5, -49.5, 53, 97, 8),
    box(plum, -8, -46, 16, 4, 2),
    box(cream, -21, -35, 28, 11, 5.5),
    fill(coral, 'M-7-18H11Q21-18 21-8V20L14 14H-7Q-17 14-17 4V-8Q-17-18-7-18Z'),
    heart(paper, 2, -1, 1.05),
    box(cream, -20, 26, 24, 11, 5.5),
    line(accent, 10.5, 'M-35 8h7M-35 20h8M-33 32h7'),
    line(accent, 12, 'M33 44Q41 28 29 10'),
    line(cream, 4, 'M28.5 9.5l1.5 2.5'),
    place({ x: 19, y: 66, turn: -12 }, box(berry, -21, -7, 42, 15, 5)),
  ),
  heart(berry, 152, 42, 1.15, 16),
  heart(paper, 166, 70, 0.65, 22),
  sparkle(paper, 40, 56, 8),
);

/**
 * The right corner of the rim, at 15 and -92 in the motif, lands near x -1 after scaling and
 * turning. The glass thus stays just left of the mirror axis and all but touches its twin.
 */
const raisedGlass = place({ x: -41, y: 134, turn: 15, scale: 1.04 }, wineGlass);

export const clink = group(
  halo,
  place({ x: 100 }, raisedGlass, flipped(raisedGlass)),
  place({ x: 100, y: 33 }, burst(plum)),
  sparkle(paper, 36, 62, 8),
  sparkle(paper, 166, 88, 6),
);

/**
 * The letter lies between the back and the pocket. The pocket's notch is lowest at y 22 and the
 * letter reaches down to 28, so its lower edge stays hidden. The round seal covers the point of
 * the notch.
 */
export const envelope = group(
  halo,
  place(
    { x: 100, y: 78 },
    fill(berry, 'M-54-12L-5-48Q0-52 5-48L54-12V40H-54Z'),
    place(
      { turn: 3 },
      box(paper, -39, -52, 78, 80, 5),
      line(mauve, 2.6, 'M-26-34q4-6 7-1t7 0t7 0t7 0M-26-21H26M-26-9H14'),
    ),
    fill(coral, 'M-54-12L0 22L54-12V44Q54 52 46 52H-46Q-54 52-54 44Z'),
    fill(berry, 'M-52 49L-8 14Q0 9 8 14L52 49Q50 52 46 52H-46Q-50 52-52 49Z'),
    oval(plum, 0, 20, 14),
    heart(paper, 0, 21, 0.8),
  ),
  sparkle(paper, 166, 44, 9),
  sparkle(paper, 31, 92, 6),
);

/**
 * Drawn wholly left of x 0: the longest finger ends at x -14, so a mirrored copy leaves 28 between
 * the two ends.
 */
const reachingHand = (colour: string) =>
  group(
    line(colour, 20, 'M-78 126L-48 96'),
    line(colour, 8, 'M-50 90L-30 76L-14 72M-46 96L-20 84M-44 102L-24 94M-56 92L-50 74'),
  );

const reachingHands = group(halo, place({ x: 100 }, reachingHand(accent), flipped(reachingHand(paper))));

export const touch = group(reachingHands, heart(coral, 100, 50, 1.3));

export const hands = group(reachingHands, place({ x: 100, y: 62 }, burst(plum)));

export const wink = group(
  halo,
  fill(plum, 'M52 128C60 100 44 22 100 20C156 22 140 100 148 128Q100 140 52 128Z'),
  fill(cream, 'M68 72C86 68 104 56 112 42C116 56 124 66 132 72C134 102 118 120 100 120S66 102 68 72Z'),
  faint(0.5, oval(coral, 79, 94, 7, 5), oval(coral, 121, 94, 7, 5)),
  oval(plum, 86, 81, 3.5, 4.5),
  line(plum, 3, 'M107 82q7-6 14 0'),
  heart(berry, 100, 104, 0.7),
  sparkle(paper, 162, 60, 9),
);

/**
 * The figure's shoulders end at y 28, exactly where the picture does (-46 + 74), and the caption
 * at 41 halves the margin below.
 */
export const instantPhoto = group(
  halo,
  place(
    { x: 98, y: 76, turn: -9 },
    box(paper, -44, -54, 88, 108, 5),
    box(coral, -36, -46, 72, 74, 2),
    fill(plum, 'M-26 28C-26 0 26 0 26 28Z'),
    oval(plum, 0, -16, 18),
    oval(cream, 0, -10, 13, 15),
    line(clay, 2.6, 'M-20 41H14'),
  ),
  line(paper, 4, 'M162 30v18M153 39h18'),
);

/**
 * The knot comes last, because it hides the place at 100, 72 where the strokes of tails and loops
 * meet.
 */
export const ribbon = group(
  halo,
  line(berry, 11, 'M100 72C84 96 76 106 50 124M100 72C114 98 128 100 146 126'),
  line(coral, 11, 'M100 72C70 20 30 44 48 70C58 82 84 78 100 72C130 20 170 44 152 70C142 82 116 78 100 72'),
  oval(berry, 100, 72, 11),
);
