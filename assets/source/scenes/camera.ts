/*
 * Paints a camera on a table in front of a string of photographs, as SVG markup from back to
 * front. The photographs are not image files: the scene functions run again here, and their full
 * markup is shrunk and clipped into small frames. A change to one of those scenes therefore
 * changes this picture too, and both files have to be rendered again. The lens and the newest
 * photograph share one reflection, and most solid objects take their light from the same lamp at
 * the upper left.
 */
import { blurred, group, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { cabin } from './cabin';
import { city } from './city';
import { nature } from './nature';
import { pottery } from './pottery';
import { restaurant } from './restaurant';
import { glow } from './stage';
import { HEART } from './things';

/**
 * Towards the lamp, up and to the left, which agrees with the glow at 180, 60. Shadows on the wall
 * and table are shifted down and to the right to match.
 */
const LAMP: Point = [-0.5, -0.85];

/** An old camera, and the photographs that it has taken: they show some of the other scenes in this folder. */
export function camera(): string {
  // The table must come before the camera, because it carries the camera's shadow. The strap
  // follows the body and hangs in front of it, and the glow lies over everything.
  return (
    shape('M0 0H1080V720H0Z', '#4A1B3A') +
    shape('M-100 -100H800L560 560H-100Z', '#7A2E4C', sprayed('#7A2E4C', 70, 1.3)) +
    wallpaper() +
    pictures() +
    table() +
    plant() +
    moved(body(), 470, 452) +
    strap() +
    films() +
    fresh() +
    glow(180, 60, 320, '#FFB060', 0.4)
  );
}

/**
 * Stripes 3 wide at every 40, almost transparent, so they tint the wall without standing out.
 */
const wallpaper = () =>
  Array.from({ length: 28 }, (_, index) =>
    shape(`M${index * 40} 0H${index * 40 + 3}V520H${index * 40}Z`, '#FFC0A0', 'opacity=".06"'),
  ).join('');

/** The photographs, pegged to a string of lights. */
function pictures(): string {
  // The origin is where the peg grips the string, and the print turns around that point. A scene
  // of 1080 by 720 shrinks by 0.164 to about 177 by 118, which fills the height of the window but
  // is wider than its 128. Crop is the part of the scene, in its own units, that is cut off on the
  // left. The window shows about 780 units, so 280 shows 280 to 1060, and a crop above 299 would
  // leave a gap on the right.
  const print = (x: number, y: number, turn: number, picture: string, crop: number, size = 1) =>
    moved(
      shape('M-74 -6H74V160H-74Z', '#1E0A1C', `transform="translate(7 12)" opacity=".5" ${blurred(7)}`) +
        solid('M-74 -6H74V160H-74Z', { base: '#FBEBD6', light: '#FFFDF4', shade: '#D9AE9C' }, 5, LAMP) +
        within(['M-64 6H64V124H-64Z'], moved(picture, -64 - crop * 0.164, 6, 0, 0.164)) +
        shape('M-7 -20H7V12H-7Z', '#C98A4E') +
        shape('M-7 -20H-2V12H-7Z', '#F2C27E'),
      x,
      y,
      turn,
      size,
    );
  // Points along the string from left to right. They repeat its course by hand, so a change to the
  // string needs new heights here and for the prints.
  const bulbs = [
    [40, 84],
    [208, 108],
    [362, 118],
    [530, 116],
    [694, 104],
    [858, 78],
    [1010, 42],
  ];
  // The string comes first, so the pegs sit on it, and the bulbs come last, so their glow falls on
  // the prints.
  return (
    stroke('-20 62 3, 240 116 3, 540 122 3, 820 92 3, 1100 20 3', '#2A0E22') +
    print(122, 104, 4, city(), 150) +
    print(288, 122, -3, nature(), 60) +
    print(452, 126, 2, cabin(), 230) +
    print(614, 120, -4, restaurant(), 280) +
    print(778, 104, 3, pottery(), 180) +
    // One photograph was taken down, and its peg holds a ticket instead.
    moved(
      solid(
        'M-34 0H34V26A7 7 0 0 0 34 40V66H-34V40A7 7 0 0 0 -34 26Z',
        { base: '#E0A04A', light: '#FFE0A0', shade: '#A8603A' },
        5,
        LAMP,
      ) +
        stroke('-22 16 3, 22 16 3', '#8A3A3A') +
        stroke('-22 50 3, 10 50 3', '#8A3A3A') +
        shape('M-6 -14H6V14H-6Z', '#C98A4E'),
      934,
      68,
      -7,
    ) +
    bulbs
      .map(
        ([x = 0, y = 0]) =>
          stroke(`${x} ${y} 5, ${x} ${y + 8} 6`, '#2A0E22') +
          shape(
            `M${x} ${y + 6}C${x + 10} ${y + 14} ${x + 8} ${y + 28} ${x} ${y + 31}C${x - 8} ${y + 28} ${x - 10} ${y + 14} ${x} ${y + 6}Z`,
            '#FFE3A4',
          ) +
          glow(x, y + 19, 34, '#FFB35C', 0.75),
      )
      .join('')
  );
}

/**
 * The last shape is the shadow under the camera, placed in scene coordinates. It has to follow if
 * the camera is moved.
 */
const table = () =>
  solid(
    'M-20 540C300 528 800 530 1100 538V760H-20Z',
    { base: '#7A3440', light: '#F2A070', shade: '#4A1A30' },
    9,
    [-0.2, -1],
  ) +
  stroke('40 600 1, 300 592 3, 560 600 1', '#4A1A30', 'opacity=".5"') +
  stroke('560 676 1, 800 668 3, 1060 680 1', '#4A1A30', 'opacity=".5"') +
  shape(
    'M256 574H690C780 590 800 616 720 628C560 644 380 640 290 620C250 610 246 590 256 574Z',
    '#2A0A1C',
    `opacity=".7" ${blurred(10)}`,
  );

/** The camera. The middle of its lens is the origin. */
function body(): string {
  // A circle around the origin, made of two half arcs, because solid shapes and clips take a path
  // and an arc cannot close a full circle by itself.
  const ring = (r: number) => `M${-r} 0A${r} ${r} 0 1 1 ${r} 0A${r} ${r} 0 1 1 ${-r} 0Z`;
  const metal = { base: '#C9A89C', light: '#FFF1DC', shade: '#7A5060' };
  // Knobs and the top housing go first, then the plates and the red body, so each covers the lower
  // edge of what stands on it. The lens is a stack of discs with radius 116, 98, 80 and 66, each
  // leaving a rim of the one below. The 72 marks are turned by 5 degrees each, a full circle, and
  // lie between 102 and 114, on the outermost rim. In the disc of 80 the light colour is the
  // darker one, so it looks hollow.
  return (
    solid('M-150 -128H-96V-100H-150Z', metal, 6, LAMP) +
    solid('M92 -132H142V-100H92Z', metal, 6, LAMP) +
    [0, 1, 2, 3, 4, 5, 6]
      .map((index) =>
        shape(`M${97 + index * 6.4} -130H${99 + index * 6.4}V-110H${97 + index * 6.4}Z`, '#7A5060'),
      )
      .join('') +
    solid('M-64 -104L-50 -158C-46 -168 46 -168 50 -158L64 -104Z', metal, 10, LAMP) +
    solid('M-34 -150H34L38 -116H-38Z', { base: '#3E2A44', light: '#8E7A94' }, 5, LAMP) +
    shape('M-28 -144H8L-8 -122H-31Z', '#D9B0A8', 'opacity=".5"') +
    solid('M-204 -106C-210 -112 204 -112 208 -106V-66H-208Z', metal, 9, LAMP) +
    solid(
      'M-208 -68H208V108C208 124 200 132 184 132H-184C-200 132 -208 124 -208 108Z',
      { base: '#8E2038', light: '#E8584A', shade: '#4A0A26' },
      18,
      LAMP,
      leather(),
    ) +
    solid('M-208 112H208C206 126 198 134 184 134H-184C-198 134 -206 126 -208 112Z', metal, 6, LAMP) +
    // A pale panel on the left, a dark window on the right, and a small lamp below the window.
    solid('M-186 -54H-130V-22H-186Z', { base: '#F6DDB8', light: '#FFFBEA', shade: '#C99A6A' }, 6, LAMP) +
    solid('M134 -54H186V-24H134Z', { base: '#2A1A34', light: '#7A6A8A' }, 5, LAMP) +
    `<circle cx="164" cy="8" r="8" fill="#FFC46B"/>` +
    shape(ring(116), '#2A0A1C', `transform="translate(9 14)" opacity=".55" ${blurred(9)}`) +
    solid(ring(116), metal, 12, LAMP) +
    Array.from({ length: 72 }, (_, index) =>
      moved(shape('M-1.2 -114H1.2V-102H-1.2Z', '#7A5060', 'opacity=".7"'), 0, 0, index * 5),
    ).join('') +
    solid(ring(98), { base: '#2E1C34', light: '#8E6A84', shade: '#140A18' }, 10, LAMP) +
    solid(ring(80), { base: '#1E1228', light: '#0E0814', shade: '#5A3E5E' }, 9, LAMP) +
    within([ring(66)], reflection()) +
    `<circle r="66" fill="none" stroke="#0E0814" stroke-width="5"/>` +
    stroke('-46 -22 1, -32 -42 11, -8 -52 2', '#FFF8EA', `opacity=".85" ${blurred(1)}`) +
    `<circle cx="34" cy="34" r="7" fill="#FF9A72" opacity=".55" ${blurred(2)}/>`
  );
}

/**
 * Grain for the red body, handed to it as its inner markup. The dots reach across the full width
 * from -208 to 208 and down to 114, just past 112, where the metal strip at the bottom takes over.
 */
function leather(): string {
  const throwDice = dice(44);
  return Array.from(
    { length: 420 },
    () =>
      `<circle cx="${throwDice() * 416 - 208}" cy="${throwDice() * 180 - 66}" r="${1 + throwDice() * 1.5}" fill="${throwDice() < 0.5 ? '#6A1030' : '#B8384A'}" opacity=".5"/>`,
  ).join('');
}

/** Coated glass, and a light in it that has taken the shape of a heart. */
const reflection = () =>
  shape('M-80 -80H80V80H-80Z', '#2E2252') +
  shape('M-80 10H80V80H-80Z', '#6A2E64', sprayed('#6A2E64', 14)) +
  `<circle r="50" fill="none" stroke="#9A7AB8" stroke-width="2" opacity=".5"/>` +
  glow(0, 4, 40, '#FF6A6A', 0.6) +
  moved(solid(HEART, { base: '#FA4462', light: '#FFB0A0' }, 5, LAMP), 0, 5);

const strap = () => {
  // Each point is x, y and width, and the widths must stay whole numbers for the seam below to
  // work.
  const line =
    '262 372 12, 190 420 13, 150 510 14, 196 590 15, 300 632 15, 250 676 15, 120 664 15, 40 690 15, -30 670 15';
  // Shadow, strap and seam follow the same line. For the seam, the pattern replaces the last
  // number of every point with 3, so "262 372 12," becomes "262 372 3,". It matches only digits
  // that stand before a comma or the end, which leaves x and y alone.
  return (
    stroke(line, '#2A0A1C', `transform="translate(5 11)" opacity=".5" ${blurred(5)}`) +
    stroke(line, '#A8603A') +
    stroke(line.replace(/ (\d+)(,|$)/g, ' 3$2'), '#F2C27E', 'stroke-dasharray="7 5" opacity=".7"')
  );
};

/**
 * Each row holds a stem, the turn of its leaf and the place of the leaf, close to where the stem
 * ends. Leaves are drawn upright, so a negative turn leans them to the left. The pot comes last
 * and hides the lower ends of the stems, which start at 520, below its rim at 500.
 */
const plant = () =>
  group(
    [
      ['930 520 5, 920 420 5, 880 340 2', -28, 884, 338],
      ['940 520 5, 950 400 5, 970 310 2', 12, 970, 308],
      ['950 520 5, 990 430 5, 1040 380 2', 48, 1040, 378],
      ['925 520 5, 890 460 5, 846 436 2', -62, 848, 436],
      ['945 520 5, 1000 480 5, 1050 470 2', 74, 1052, 470],
    ]
      .map(
        ([stem, turn, x, y]) =>
          stroke(String(stem), '#3E5A44') +
          moved(
            solid(
              'M0 34C-34 20 -38 -26 0 -58C38 -26 34 20 0 34Z',
              { base: '#4E6E4E', light: '#C6CC84', shade: '#24403A' },
              9,
              LAMP,
            ) + stroke('0 32 3, 0 -50 1', '#24403A'),
            Number(x),
            Number(y),
            Number(turn),
          ),
      )
      .join('') +
      solid('M884 500H1000L986 596H898Z', { base: '#D9A07E', light: '#FFE3C4', shade: '#8A4A50' }, 11, LAMP),
  );

/**
 * Two film cans from one drawing, the first upright and the second turned by 78 degrees so that it
 * lies on its side. The label goes over the can, and the caps at both ends are slightly wider than
 * it.
 */
const films = () =>
  [
    [742, 604, 0, '#E0A03E'],
    [792, 632, 78, '#3F6E74'],
  ]
    .map(([x, y, turn, colour]) =>
      moved(
        shape('M-20 -30H22V34H-20Z', '#2A0A1C', `transform="translate(6 8)" opacity=".5" ${blurred(5)}`) +
          solid(
            'M-19 -30H19V30H-19Z',
            { base: String(colour), light: '#FFF1C8', shade: '#4A1A30' },
            7,
            LAMP,
          ) +
          shape('M-19 -10H19V6H-19Z', '#FBEBD6') +
          solid('M-21 -36H21V-28H-21ZM-21 28H21V36H-21Z', { base: '#2E1C34', light: '#8E6A84' }, 3, LAMP),
        Number(x),
        Number(y),
        Number(turn),
      ),
    )
    .join('');

/** The latest photograph, whose picture is only half developed. */
const fresh = () =>
  moved(
    shape('M-66 -70H66V84H-66Z', '#2A0A1C', `transform="translate(7 10)" opacity=".5" ${blurred(7)}`) +
      solid('M-66 -70H66V84H-66Z', { base: '#FBEBD6', light: '#FFFDF4', shade: '#D9AE9C' }, 6, LAMP) +
      shape('M-56 -60H56V48H-56Z', '#5A4658') +
      within(
        ['M-56 -60H56V48H-56Z'],
        group(
          shape('M-70 -70H70V60H-70Z', '#8E6A74', sprayed('#8E6A74', 20)) + moved(reflection(), 0, 4, 0, 1.1),
          'opacity=".42"',
        ),
      ),
    906,
    640,
    14,
  );
