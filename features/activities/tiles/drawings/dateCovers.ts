/*
 * Builds the date covers from small parts and lists them by collection id together with their
 * ground colours. Parts such as a sock, a pin or a cup are drawn around their own origin, and
 * `place` then moves, turns and scales them into a scene 220 wide and 121 high. Later shapes are
 * painted over earlier ones, so the order of arguments is the order of depth.
 */
import { heart, shadow, sparkle, wineGlass } from './motifs';
import {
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
  leaf,
  line,
  mauve,
  oval,
  paper,
  place,
  plum,
  type Shape,
} from './shapes';

/** A sock whose toe points to the right. */
const sock = (wool: string, trim: string) =>
  group(
    fill(wool, 'M-13-36H13V8C13 13 20 15 28 18C42 24 36 41 24 39L-2 33C-12 30-15 22-14 14Z'),
    fill(trim, 'M28 18C42 24 36 41 24 39L21 38.3Q20 26 28 18ZM-14 13C-2 14 1 24-2 33C-12 30-15 22-14 13Z'),
    line(trim, 2, 'M-11-14l5.5-5l5.5 5l5.5-5l5.5 5M-11-3l5.5-5l5.5 5l5.5-5l5.5 5'),
    box(trim, -15, -41, 30, 14, 4),
    line(wool, 1.4, 'M-9-37v6M-3-37v6M3-37v6M9-37v6'),
  );

/**
 * The rug comes first: its lines reach 88 to each side but its body only 81, which leaves a fringe
 * of 7 at both ends. The socks stand 28 to either side of x 110 with opposite turns, and the left
 * one is flipped before it is turned, so that the toes point outwards.
 */
const socks = group(
  place(
    { x: 110, y: 84, turn: -3 },
    line(mauve, 2, 'M-88-16H88M-88-8H88M-88 0H88M-88 8H88M-88 16H88'),
    box(mauve, -81, -23, 162, 46, 6),
    faint(
      0.35,
      line(cream, 5, 'M-77-11H77M-77 11H77'),
      line(coral, 5, 'M-66-20v40M-33-20v40M0-20v40M33-20v40M66-20v40'),
    ),
  ),
  place({ x: 82, y: 64, turn: 23 }, flipped(sock(paper, coral))),
  place({ x: 138, y: 64, turn: -23 }, sock(berry, paper)),
  heart(berry, 52, 30, 0.75, -16),
  heart(paper, 168, 26, 0.6, 16),
);

/**
 * Positioned for the inside of `candlelight`, whose origin is at x 110. There x −47 lands at 63,
 * and the flipped copy at 157.
 */
const toast = place({ x: -47, y: 86, turn: 15, scale: 0.62 }, wineGlass);

/**
 * Painted from back to front: glow, table, glasses, candle, flame. The candle runs from y 45 to
 * 85, so it stands at the centre of the gold dish, and the wick ends at 46, just inside the
 * candle.
 */
const candlelight = place(
  { x: 110 },
  faint(0.2, oval(paper, 0, 42, 38), oval(paper, 0, 32, 20)),
  fill(plum, 'M-5 96H5V108Q8 112 22 113V116H-22V113Q-8 112-5 108Z'),
  oval(plum, 0, 88, 76, 14),
  oval(mauve, 0, 84, 76, 13),
  toast,
  flipped(toast),
  oval(gold, 0, 85, 14, 4),
  box(paper, -6, 45, 12, 40, 2.5),
  line(cream, 2.4, 'M2.5 47v11'),
  fill(coral, 'M1 18C4 26 8 30 8 35A8 8 0 0 1-8 35C-8 29-1 26 1 18Z'),
  fill(gold, 'M0 30Q8 41 0 42Q-7 41 0 30Z'),
  line(plum, 1.6, 'M0 41v5'),
  sparkle(paper, -76, 36, 7),
  sparkle(paper, 78, 48, 5),
);

/**
 * Only the right hand and leaf are written out; bothSides supplies the left ones. The five petals
 * are 360 / 5 = 72 degrees apart around y 38, and the gold centre comes last to cover the place
 * where they meet.
 */
const flower = place(
  { x: 110 },
  line(leaf, 3, 'M0 50V104'),
  bothSides(
    fill(leaf, 'M0 88Q2 68 20 66Q20 84 0 88Z'),
    line(paper, 16, 'M92 90L60 80'),
    line(paper, 6.5, 'M58 75L34 68M56 81L30 79M58 86L36 89M64 74L54 61'),
    line(mauve, 20, 'M100 93L84 88'),
  ),
  ...[0, 72, 144, 216, 288].map((turn) => place({ y: 38, turn }, oval(coral, 0, -12, 9, 11))),
  oval(gold, 0, 38, 6.5),
);

/**
 * The tip is at the origin, so x and y name the spot that the pin marks.
 */
const pin = (colour: string, x: number, y: number) =>
  place(
    { x, y },
    fill(colour, 'M0 0C-5-8-11-13-11-21A11 11 0 0 1 11-21C11-13 5-8 0 0Z'),
    oval(paper, 0, -21, 4.2),
  );

/**
 * The shadow is the outline of the sheet moved by 3 and 5; a change to one outline has to be made
 * in the other. The pins stand within 2 units of the ends of the dashed route and are painted
 * after it.
 */
const map = group(
  place(
    { x: 110, y: 64, turn: -5 },
    faint(0.16, fill(plum, 'M-69-29L-33-37L3-29L39-37L75-29V45L39 37L3 45L-33 37L-69 45Z')),
    fill(paper, 'M-72-34L-36-42L0-34L36-42L72-34V40L36 32L0 40L-36 32L-72 40Z'),
    faint(
      0.4,
      fill(
        leaf,
        'M-72-20C-56-30-44-16-30-26S-6-22-14-10S-44-8-52 0S-66 2-72 6ZM72 8C58 2 52 16 38 14S14 24 20 35.5L36 32L72 40Z',
      ),
    ),
    faint(0.26, fill(clay, 'M-36-42L0-34V40L-36 32ZM36-42L72-34V40L36 32Z')),
    line(plum, 2.2, 'M-46 22C-24 34-4 22-2 8S28 8 44-12', [4, 6]),
    pin(plum, -48, 20),
    pin(coral, 46, -14),
  ),
  sparkle(paper, 198, 84, 7),
  sparkle(paper, 22, 36, 5),
);

/**
 * The gold band spans y −29 to −13 and hides both the foot of the bristles at −28 and the top of
 * the handle at −14.
 */
const brush = (handle: string, paint: string) =>
  group(
    fill(handle, 'M-5-14H5C8 8 4 40 2.5 58Q0 62-2.5 58C-4 40-8 8-5-14Z'),
    fill(paper, 'M-6-28C-14-40-4-50 2-62C4-50 14-40 6-28Z'),
    fill(paint, 'M-8.6-39C-8-47-2-54 2-62C3.5-53 9.5-46 9.2-38Q4-44 0-40T-8.6-39Z'),
    box(gold, -6, -29, 12, 16, 2),
    line(clay, 1.2, 'M-5-19H5'),
  );

/**
 * Shared by the broad stroke and the thin streaks on it, so that they follow the same curve.
 */
const swirl = 'M24 84C60 108 176 104 182 62C186 26 70 16 52 52C40 80 140 88 148 60C152 44 104 42 94 56';

/**
 * The streaks are shifted by about 3, well inside the half width of 7 of the coral stroke. Their
 * dash lengths differ, which keeps the gaps from lining up.
 */
const brushes = group(
  line(coral, 14, swirl),
  faint(
    0.35,
    place({ x: -2, y: -3 }, line(paper, 1.2, swirl, [60, 18])),
    place({ y: 3 }, line(berry, 1.2, swirl, [36, 30])),
  ),
  place({ x: 108, y: 62, turn: -42 }, brush(plum, berry)),
  place({ x: 112, y: 62, turn: 44 }, brush(plum, gold)),
  oval(paper, 200, 40, 4),
  oval(berry, 190, 26, 2.5),
  oval(paper, 26, 58, 3),
);

/**
 * Stands on y 0 with its handle to the right. The handle is painted first, so the body covers its
 * ends.
 */
const cup = (colour: string) =>
  group(
    line(colour, 3, 'M10-15C21-17 21-4 9-5'),
    fill(colour, 'M-12-20H12V-8Q12 0 4 0H-4Q-12 0-12-8Z'),
    oval(colour, 0, -20, 12, 4),
    oval(clay, 0, -20, 9.5, 2.5),
    faint(0.8, line(paper, 1.8, 'M0-29q-4-4 0-8t0-8')),
  );

/**
 * Grows upwards from the origin, with pairs of leaves 14 apart.
 */
const sprig = group(
  line(leaf, 2, 'M0 0V-46'),
  ...[-8, -22, -36].map((y) => place({ y }, bothSides(fill(leaf, 'M0 0Q2-12 15-13Q13-1 0 0Z')))),
  fill(leaf, 'M0-44Q-7-53 0-62Q7-53 0-44Z'),
);

/**
 * The cloth widens from 116 at the back to 180 at the front, and its stripes from 13 to 20, which
 * makes it seem to lie flat. Stripes and cross bands are separate faint layers, so both tints add
 * up where they cross.
 */
const picnic = group(
  faint(0.3, oval(paper, 56, 32, 17)),
  fill(paper, 'M52 66H168L200 110H20Z'),
  faint(
    0.45,
    fill(coral, 'M65 66H78L60 110H40ZM91 66H104L100 110H80ZM116 66H129L140 110H120ZM142 66H155L180 110H160Z'),
  ),
  faint(0.45, fill(coral, 'M47 73H173L179 81H41ZM34.5 90H185.5L193 100H27Z')),
  place({ x: 146, y: 79, turn: 26 }, sprig),
  shadow(106, 91, 20),
  place(
    { x: 106, y: 91, turn: -8 },
    box(plum, -15, -58, 30, 58, 7),
    box(mauve, -11, -74, 22, 17, 4),
    box(gold, -13, -60, 26, 4, 2),
    fill(coral, 'M-15-38H15V-18H-15Z'),
    faint(0.5, line(paper, 2.4, 'M-9-49V-9')),
  ),
  place({ x: 66, y: 98 }, flipped(cup(berry))),
  place({ x: 144, y: 100 }, cup(mauve)),
);

/** The covers by the ids of their collections. All are 220 wide and 121 high. */
export const dateCovers: Readonly<Record<string, { surface: string; scene: Shape }>> = {
  'collection-21': { surface: '#D6A79E', scene: socks },
  'collection-23': { surface: '#D8B09E', scene: candlelight },
  'collection-22': { surface: '#D5ACAA', scene: flower },
  'dates-travel': { surface: '#D8B69E', scene: map },
  'dates-new': { surface: '#C9AAB4', scene: brushes },
  'dates-nature': { surface: '#BDB7A3', scene: picnic },
};
