/*
 * Composes the everyday scenes in the same way as the evening ones: parts are drawn around an
 * origin, then placed in a space 200 wide and 150 high, with later shapes on top. Most backgrounds
 * are a halo, and shapes coloured `accent` follow the colour that Picture is given. The exported
 * scenes are looked up by name elsewhere, except `note`, which stands in for names that aren't
 * found.
 */
import { burst, halo, heart, shadow, sparkle } from './motifs';
import {
  accent,
  berry,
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
 * Scenes for the collections about talking and having fun. Their tiles are pale and mostly small, so the scenes are
 * bold and have few parts.
 */

export const sunrise = group(
  halo,
  line(coral, 4.5, 'M100 40V24M76 47l-8-14M124 47l8-14M59 64l-14-8M141 64l14-8M53 87H39M147 87h14'),
  oval(coral, 100, 86, 34),
  faint(0.6, line(paper, 3.5, 'M77 76Q81 65 92 61')),
  fill(mauve, 'M84 120C108 100 128 92 146 99C158 104 166 113 176 120Z'),
  fill(plum, 'M24 120C40 108 54 94 72 95C94 96 114 114 140 120Z'),
  line(plum, 3.5, 'M18 120H182'),
  line(accent, 4, 'M62 131h52M102 141h36'),
);

/**
 * Ten corners around the origin, alternately outer and inner. The closing Z matters for the
 * stroke, which would otherwise leave a gap.
 */
const star = 'M0-44L15-19L43-13L24 9L27 37L0 26L-27 37L-24 9L-43-13L-15-19Z';

/**
 * The stroke has the colour of the fill and adds 8 all round. With the round joins that Picture
 * sets, this blunts the points.
 */
const plumpStar = (colour: string) => group(fill(colour, star), line(colour, 16, star));

/**
 * The coral star is the same shape moved by 4 and 3 and painted first, so it shows as a rim along
 * one side of the gold one.
 */
export const wishStar = group(
  halo,
  line(paper, 6, 'M62 96Q42 104 24 104M70 112Q58 122 42 126'),
  place(
    { x: 112, y: 76, turn: 14 },
    place({ x: 4, y: 3 }, plumpStar(coral)),
    plumpStar(gold),
    line(paper, 4, 'M-9-24L-2-38M-22-13l-12 2'),
  ),
  line(accent, 4, 'M50 30v18M41 39h18M168 108v14M161 115h14'),
  oval(plum, 166, 34, 4),
);

/**
 * Each tail starts 5 above the lower edge of its bubble (26 against 31, 24 against 29), so no gap
 * can show between them. The bubbles overlap, and the coral one is in front because it comes
 * later.
 */
export const debate = group(
  halo,
  place(
    { x: 76, y: 54, turn: -6 },
    box(plum, -48, -31, 96, 62, 22),
    fill(plum, 'M-32 26Q-31 39-39 47Q-20 45-10 28Z'),
    line(cream, 5, 'M-28-12H26M-28 2H6'),
  ),
  place(
    { x: 126, y: 94, turn: 6 },
    box(coral, -46, -29, 92, 58, 21),
    fill(coral, 'M30 24Q29 36 38 44Q19 43 8 26Z'),
    line(paper, 5, 'M-26-8H26M-26 7H10'),
  ),
  place({ x: 152, y: 52, turn: 32 }, burst(plum)),
);

/**
 * Three slanted stripes, each 14 wide and 28 after the last. They are 16 high, exactly the height
 * of the bars they are laid on, so the two must change together.
 */
const clapperStripes = (colour: string) =>
  fill(colour, 'M12 0h14l-9 16H3ZM40 0h14l-9 16H31ZM68 0h14l-9 16H59Z');

/** Drawn from right to left: its collection shows it mirrored, and a play sign has to point to the right. */
export const plot = group(
  halo,
  place(
    { x: 100, y: 78, turn: 6 },
    flipped(
      box(plum, -48, -14, 96, 70, 8),
      place({ x: -48, y: -14 }, box(mauve, 0, 0, 96, 16, 3), place({ x: 5 }, clapperStripes(cream))),
      place(
        { x: -52, y: -31, turn: -16 },
        box(accent, 0, 0, 98, 16, 3),
        place({ x: 6 }, clapperStripes(plum)),
      ),
      oval(paper, -43, -14, 4.5),
      fill(coral, 'M-12 16Q-12 11-7 13.5L16 26Q20 29 16 32L-7 44.5Q-12 47-12 42Z'),
    ),
  ),
  place({ x: 44, y: 46, turn: -84 }, burst(coral)),
);

/**
 * The order weaves the two people together. The right one is painted first and the left one over
 * it; then come the plum arm across the left body and the accent arm across the right one. Drawing
 * each person complete with arms would break the embrace. The cream hand matches the head of the
 * person in plum.
 */
export const hug = group(
  halo,
  shadow(100, 136, 54),
  fill(plum, 'M98 134V72C98 58 110 52 122 56C142 62 146 100 143 134Z'),
  oval(cream, 113, 36, 17),
  fill(plum, 'M96 31C96 14 122 10 130 26C134 36 131 46 125 50C120 46 121 38 117 33C110 33 103 30 101 27Z'),
  fill(accent, 'M57 134C56 104 62 74 80 68C94 64 106 72 106 88C106 104 104 118 107 134Z'),
  fill(coral, 'M53 134C58 120 58 102 62 90Q84 100 106 90C106 104 104 118 109 134Z'),
  oval(accent, 88, 51, 16),
  fill(
    berry,
    'M103 45C100 30 78 28 71 43C66 54 68 66 58 76C72 82 86 72 86 58C87 52 90 48 92 44Q97 47 103 45Z',
  ),
  line(plum, 12, 'M112 96Q92 114 70 106'),
  oval(cream, 66, 104, 6.5),
  line(accent, 11, 'M88 80Q110 90 128 72'),
  line(plum, 2, 'M92 54q3 3 6 0M104 39q3 3 6 0'),
  heart(coral, 152, 36, 1.1, 16),
  heart(paper, 46, 44, 0.7, -16),
);

/** A face in one sweep of a pen, on a blot of colour. */
const doodledFace = (blot: string, ...features: Shape[]) =>
  group(
    halo,
    fill(
      blot,
      'M104 32C134 32 152 54 150 82C148 110 126 127 100 126C72 125 54 104 56 78C58 50 78 32 104 32Z',
    ),
    line(
      plum,
      4,
      'M112 29C78 20 50 44 50 76C50 106 74 123 100 122C128 121 147 100 146 73C145 48 126 30 94 33',
    ),
    ...features,
  );

export const doodle = doodledFace(
  paper,
  faint(0.55, oval(coral, 71, 84, 8, 6), oval(coral, 128, 80, 8, 6)),
  line(plum, 7, 'M83 62v7M113 60v7'),
  line(plum, 4, 'M80 87C88 106 113 104 119 84'),
  sparkle(coral, 166, 38, 13),
  sparkle(coral, 32, 110, 9),
  line(plum, 3, 'M38 40l-8-7M48 29l-4-9'),
);

/**
 * The blot is coral here, so the features are all plum to stand out. Each eye is two strokes that
 * cross, the left pair at 81, 67.
 */
export const scribble = doodledFace(
  coral,
  line(plum, 4, 'M74 60l14 14M88 60L74 74M109 58l14 14M123 58l-14 14M81 101C88 87 111 86 119 99'),
  line(plum, 3, 'M152 38c16 2 18-14 9-13s-3 19 9 12s9-14 4-17M20 104q10-8 9 2t9 1t8 6'),
);

/**
 * Also the fallback of collectionScene, which tilts it around 100, 70, so it has to keep clear of
 * the edges. The sheet lacks a corner of 20 by 20 at the lower right, and the cream shape fills
 * part of it as the fold. The coral sheet lies behind, turned by −11.
 */
export const note = group(
  place(
    { x: 100, y: 75 },
    place({ turn: -11 }, box(coral, -44, -50, 86, 102, 8)),
    fill(paper, 'M-34-52H34Q42-52 42-44V32L22 52H-34Q-42 52-42 44V-44Q-42-52-34-52Z'),
    fill(cream, 'M42 32L22 52V38Q22 32 28 32Z'),
    line(plum, 3.2, 'M-27-28q5-9 8-2t8 0t8 0t8 0t8 0t8 0M-27-10q5-7 8-1t8 0t8 0t8 0'),
    heart(coral, -10, 24, 1.6, -8),
    place({ y: -52, turn: -3 }, faint(0.9, box(clay, -16, -6, 32, 12, 2))),
  ),
  place({ x: 152, y: 40, turn: 56 }, burst(mauve)),
  sparkle(gold, 36, 104, 9),
);
