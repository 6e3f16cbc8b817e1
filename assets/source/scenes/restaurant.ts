/*
 * Paints a restaurant table in front of an arched window as one string of SVG markup. Each helper
 * returns its part, and `restaurant` joins them from back to front: wall, window, garland,
 * curtains, table. Order is the only depth there is, so moving a part in the sum changes what it
 * hides. Small things are drawn about their own origin and put in place by `moved`, and all chance
 * comes from seeded dice, so the picture is the same each time.
 */
import { blurred, group, moved, oval, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { bands, glow } from './stage';
import { candle, HEART, wineGlass } from './things';

/**
 * The direction of the light for the tablecloth and the top of the cake. In SVG y grows downwards,
 * so -1 points up.
 */
const CANDLE: Point = [0, -1];

/** A table for two, just served: the wine is poured, the candle is lit, and the dessert is one for both. */
export function restaurant(): string {
  // The opening lies inside the frame, which spans 200 to 880, so 26 of the frame stay visible on
  // either side.
  const pane = 'M226 470V190C226 60 380 24 540 24C700 24 854 60 854 190V470Z';
  return (
    shape('M0 0H1080V720H0Z', '#4A142C') +
    wallpaper() +
    glow(540, 420, 420, '#B8404A', 0.35) +
    solid(
      'M200 490V186C200 36 372 -2 540 -2C708 -2 880 36 880 186V490Z',
      { base: '#6E2A34', light: '#E8805A', shade: '#3A1026' },
      9,
      [0.2, 0.9],
    ) +
    within([pane], outside()) +
    garland() +
    curtain(-1) +
    curtain(1) +
    table()
  );
}

function wallpaper(): string {
  const motifs: string[] = [];
  for (let row = 0; row < 12; row += 1) {
    // Odd rows start 30 further right, half the spacing of 60, which staggers the motifs: row 0
    // begins at -10, row 1 at 20.
    for (let x = (row % 2) * 30 - 10; x < 1100; x += 60) {
      motifs.push(
        shape(
          `M${x} ${row * 44}C${x + 9} ${row * 44 + 10} ${x + 9} ${row * 44 + 20} ${x} ${row * 44 + 28}C${x - 9} ${row * 44 + 20} ${x - 9} ${row * 44 + 10} ${x} ${row * 44}Z`,
          '#6A2038',
        ),
      );
    }
  }
  return group(motifs.join(''), 'opacity=".6"');
}

function outside(): string {
  // Each light takes five throws in a fixed order: x, y, size, colour, opacity. One throw more or
  // less shifts all the lights after it.
  const throwDice = dice(17);
  const lights = Array.from({ length: 46 }, () => {
    const [x, y, size] = [220 + throwDice() * 640, 350 + throwDice() * 100, 3 + throwDice() * 7];
    // A throw stays below 1, so the index runs from 0 to 4. The factor 5 must follow the length of
    // the list.
    const colour = ['#FFB35C', '#E8505A', '#FFD98A', '#7FA8B8', '#D9708A'][
      Math.floor(throwDice() * 5)
    ] as string;
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="${colour}" opacity="${0.25 + throwDice() * 0.45}" ${blurred(1.5)}/>`;
  });
  // The houses stand 72 apart but are 74 wide, so no sky shows between them. The remainder makes
  // their tops uneven: 330, 367, 340, 377 and so on.
  const house = (x: number, top: number, width: number, colour: string) =>
    shape(`M${x} ${top}H${x + width}V480H${x}Z`, colour);
  return (
    bands(
      [
        [0, '#4A2456'],
        [130, '#8E3A62'],
        [240, '#D9605E'],
        [330, '#FFA468'],
      ],
      30,
    ) +
    [0, 1, 2, 3, 4, 5, 6, 7, 8]
      .map((index) => house(216 + index * 72, 330 + ((index * 37) % 64), 74, '#7A2E54'))
      .join('') +
    lights.join('')
  );
}

function garland(): string {
  const bulbs = Array.from({ length: 11 }, (_, index) => {
    // A parabola that follows the cord some 9 lower, so that the bulbs hang from it. The middle
    // bulb is at y = 166 where the cord is at 157, and the outer ones are at 106.
    const [x, y] = [260 + index * 56, 166 - (index - 5) ** 2 * 2.4];
    return glow(x, y, 26, '#FFB35C', 0.8) + oval(x, y, 7, 9, '#FFF0C8');
  });
  return shape('M230 84Q540 230 850 84', 'none', 'stroke="#3A1026" stroke-width="3"') + bulbs.join('');
}

function curtain(side: -1 | 1): string {
  // Distances count outwards from the middle of the picture, so one set of numbers serves both
  // curtains: 300 is x = 240 on the left and 840 on the right.
  const x = (distance: number) => 540 + side * distance;
  const cloth = `M${x(600)} -20H${x(300)}C${x(310)} 120 ${x(330)} 250 ${x(420)} 352C${x(400)} 460 ${x(392)} 600 ${x(410)} 740H${x(600)}Z`;
  // Only the second point gets the full width and the others get 3, so a fold needs three points
  // to taper at both ends. The first one on the right becomes "870 -20 3, 910 190 14, 976 346 3".
  const fold = (line: readonly Point[], width: number, colour: string) =>
    stroke(
      line.map(([distance, y], index) => `${x(distance)} ${y} ${index === 1 ? width : 3}`).join(', '),
      colour,
      sprayed(colour, 5),
    );
  // The upper folds end near y = 345 and the lower ones begin at 372. The golden band comes last
  // and covers the gap between them.
  return (
    solid(
      cloth,
      { base: '#A01C38', light: '#F0684A', shade: '#5A0C2A' },
      24,
      [-side * 0.8, 0.5],
      [
        fold(
          [
            [330, -20],
            [370, 190],
            [436, 346],
          ],
          14,
          '#6E0F2E',
        ),
        fold(
          [
            [390, -20],
            [420, 190],
            [452, 340],
          ],
          16,
          '#6E0F2E',
        ),
        fold(
          [
            [460, -20],
            [474, 190],
            [474, 340],
          ],
          15,
          '#6E0F2E',
        ),
        fold(
          [
            [430, 372],
            [428, 520],
            [440, 740],
          ],
          16,
          '#6E0F2E',
        ),
        fold(
          [
            [470, 372],
            [476, 520],
            [486, 740],
          ],
          16,
          '#6E0F2E',
        ),
        fold(
          [
            [360, -20],
            [394, 190],
            [444, 344],
          ],
          8,
          '#D13C44',
        ),
      ].join(''),
    ) +
    solid(
      `M${x(414)} 340C${x(440)} 352 ${x(480)} 352 ${x(560)} 336V360C${x(480)} 376 ${x(440)} 376 ${x(410)} 362Z`,
      { base: '#E0A03E', light: '#FFE0A0', shade: '#8E4A3A' },
      7,
      [-side * 0.6, -0.6],
    )
  );
}

function table(): string {
  const top = 'M-40 620C-40 480 220 440 540 440C860 440 1120 480 1120 620V760H-40Z';
  // Clear glass would vanish on the pale cloth.
  const glass =
    oval(0, 0, 25, 6.5, '#A8566A') +
    stroke('0 -50 6, 0 -30 4, 0 -3 6', '#A8566A') +
    wineGlass(0.62, '#D1243E');
  const shade = (x: number, y: number) => oval(x, y, 56, 10, '#B8666E', `opacity=".5" ${blurred(5)}`);
  // Shadows come before the things that cast them. The second cover is mirrored by the -1, so both
  // forks lie on the outer side of their plates.
  return (
    solid(top, { base: '#F3C9B0', light: '#FFE9CF' }, 10, CANDLE) +
    oval(540, 540, 340, 70, '#FFEBD0', sprayed('#FFEBD0', 26)) +
    shade(330, 492) +
    moved(candle(84), 330, 490, 0, 1.35) +
    shade(756, 494) +
    moved(rose(), 756, 492, 0, 1.6) +
    moved(glass, 474, 512, 0, 2) +
    moved(glass, 606, 512, 0, 2) +
    moved(solid(HEART, { base: '#FA4462', light: '#FFB0A0' }, 5), 540, 222, -8, 0.95) +
    moved(cover(), 250, 580) +
    moved(cover(), 830, 580, 0, -1, 1) +
    moved(cake(), 540, 596) +
    glow(330, 350, 150, '#FFB35C', 0.3)
  );
}

const plate = (radius: number) =>
  oval(4, 10, radius, radius * 0.36, '#B8666E', `opacity=".55" ${blurred(6)}`) +
  oval(0, 0, radius, radius * 0.36, '#FFFAF0', 'stroke="#E0A03E" stroke-width="3"') +
  oval(0, 1, radius * 0.72, radius * 0.25, '#F3DCC8');

/** A plate of pasta that still steams, and its fork. */
function cover(): string {
  const throwDice = dice(5);
  // Each ring is 2.6 narrower and 1.7 higher than the one before, from radius 66 down to 27, which
  // heaps the pasta up. The sauce then covers the top ring.
  const strands = Array.from({ length: 16 }, (_, index) => {
    const [x, radius] = [throwDice() * 14 - 7, 66 - index * 2.6];
    const colour = index % 2 ? '#FFD98A' : '#E8A840';
    return oval(x, -index * 1.7, radius, radius * 0.32, '#D98A3A', `stroke="${colour}" stroke-width="6"`);
  });
  const steam = (x: number) =>
    stroke(
      `${x} -56 2, ${x - 8} -76 8, ${x + 5} -98 8, ${x - 3} -122 2`,
      '#FFFFFF',
      `opacity=".7" ${blurred(2)}`,
    );
  return (
    plate(116) +
    strands.join('') +
    oval(0, -30, 27, 13, '#D1323E') +
    shape('M0 -36C4 -52 20 -54 28 -48C22 -36 10 -32 0 -36Z', '#5E8F4A') +
    steam(-20) +
    steam(16) +
    stroke('-160 44 8, -136 -4 5, -130 -16 13', '#9C7080') +
    [-7, 0, 7].map((x) => stroke(`${x - 130} -16 3.5, ${x - 120} -38 2.5`, '#9C7080')).join('')
  );
}

/**
 * The stem begins at -50, below the rim of the vase at -62. The vase is painted last and hides
 * that end.
 */
const rose = () =>
  stroke('0 -50 3, 4 -90 3, 12 -118 3', '#5E7F4A') +
  shape('M4 -84C-8 -104 -22 -102 -28 -98C-22 -86 -10 -80 4 -84Z', '#6E9050') +
  solid(
    'M-4 -146L12 -152L32 -142C36 -122 24 -112 11 -114C-2 -116 -10 -128 -4 -146Z',
    { base: '#D1233E', light: '#FF8A72' },
    5,
  ) +
  stroke('-3 -144 1, 14 -134 2.4, 20 -116 1', '#7D1238') +
  stroke('31 -141 1, 14 -134 2', '#7D1238') +
  solid(
    'M-7 -62H7C4 -40 20 -30 18 -12Q16 2 0 2Q-16 2 -18 -12C-20 -30 -4 -40 -7 -62Z',
    { base: '#4E7E84', light: '#C8E0CC', shade: '#2F4A5C' },
    5,
  );

function cake(): string {
  // Twice as wide but no higher, the heart seems to lie flat. Each layer sits 5 above the last and
  // leaves only a rim of it visible, so the pale third one shows as a stripe.
  const layer = (y: number, colour: string) => moved(shape(HEART, colour), 0, y, 0, 2, 1);
  return (
    plate(100) +
    ['#6A2430', '#6A2430', '#FFE3C4', '#6A2430', '#6A2430']
      .map((colour, index) => layer(-index * 5, colour))
      .join('') +
    moved(solid(HEART, { base: '#E8344E', light: '#FF9A8A' }, 4, CANDLE), 0, -27, 0, 2, 1)
  );
}
