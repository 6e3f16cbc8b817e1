/*
 * Draws a laid table seen from above as one string of SVG. Boards and a cloth runner go down
 * first, then plates, food and cutlery, and a broad warm glow comes last so that it tints what
 * lies below. Small objects are drawn round an origin of their own and placed by moved, while the
 * noodle and the napkin already hold picture coordinates. Many objects first lay down a blurred,
 * shifted dark outline, which lifts them off the table.
 */
import { blurred, group, moved, shape, solid, sprayed, stroke } from '@/assets/source/paint';
import { dice, type Touch } from '@/assets/source/vector';
import { glow } from './stage';

/** The table at home from above: two plates, and one noodle that belongs to both. */
export function dinner(): string {
  return (
    shape('M0 0H1080V720H0Z', '#7A3038') +
    boards() +
    runner() +
    [
      moved(plate(4), 300, 372),
      moved(plate(9), 786, 352),
      noodle(),
      moved(fork(), 142, 388, -6),
      moved(fork(), 944, 352, 186),
      moved(glass(0.8), 398, 168),
      moved(glass(0.5), 664, 572),
      moved(pot(), 566, 120),
      moved(bread(), 176, 104, -18),
      moved(cheese(), 908, 600, 12),
      moved(tomatoes(), 456, 604),
      moved(candles(), 540, 350),
      moved(basil(), 900, 118),
      napkin(),
      moved(note(), 214, 622, -14),
    ].join('') +
    glow(540, 350, 300, '#FFA04A', 0.3)
  );
}

/**
 * Each board is 132 high but the next one starts 118 to 126 lower, so they overlap and no gap
 * opens. The later board covers the spare strip.
 */
function boards(): string {
  const throwDice = dice(2);
  return [0, 118, 244, 362, 488, 610]
    .map((y, index) => {
      const board = `M-20 ${y}H1100V${y + 132}H-20Z`;
      const grain = Array.from({ length: 9 }, () => {
        // With throws from 0 to 1 a line of grain starts 12 to 112 below the board's top and its
        // middle strays by at most 4, so it stays on the part that the next board leaves bare.
        const [x, dy, length] = [throwDice() * 1000, 12 + throwDice() * 100, 120 + throwDice() * 300];
        return stroke(
          `${x} ${y + dy} 0.6, ${x + length / 2} ${y + dy + throwDice() * 8 - 4} 2.4, ${x + length} ${y + dy} 0.6`,
          '#34101F',
          'opacity=".7"',
        );
      });
      return solid(
        board,
        { base: index % 2 ? '#5C2430' : '#52202E', light: '#7C383A', shade: '#34101F' },
        7,
        [0, -1],
        grain.join(''),
      );
    })
    .join('');
}

/**
 * The diamonds are 14 wide and stand 20 apart, so 56 of them reach x 1100. Their two rows lie over
 * the inner pair of stripes.
 */
const runner = () =>
  shape('M-20 226H1100V506H-20Z', '#2A0A1C', `transform="translate(6 12)" opacity=".4" ${blurred(8)}`) +
  solid(
    'M-20 226H1100V500H-20Z',
    { base: '#9C2440', light: '#C9434E', shade: '#6A1230' },
    12,
    [-0.2, -1],
    [252, 262, 466, 476]
      .map((y) => shape(`M-20 ${y}H1100V${y + 3}H-20Z`, '#F3C6A8', 'opacity=".7"'))
      .join('') +
      Array.from({ length: 56 }, (_, index) =>
        shape(
          `M${index * 20} 258L${index * 20 + 7} 263L${index * 20} 268L${index * 20 - 7} 263ZM${index * 20} 464L${index * 20 + 7} 470L${index * 20} 476L${index * 20 - 7} 470Z`,
          '#F3C6A8',
          'opacity=".35"',
        ),
      ).join(''),
  );

/**
 * A circle as path data, which is what shape and solid are given. It takes two half arcs because
 * SVG drops an arc that ends where it starts.
 */
const disc = (radius: number) =>
  `M${-radius} 0A${radius} ${radius} 0 1 1 ${radius} 0A${radius} ${radius} 0 1 1 ${-radius} 0Z`;
const shadow = (radius: number) =>
  shape(disc(radius), '#2A0A1C', `transform="translate(9 15)" opacity=".5" ${blurred(9)}`);

/**
 * All strands share one set of dice, and each uses six throws: radius and colour at the call, then
 * start, sweep and two offsets. One throw more or less shifts the values of every strand after it.
 */
function plate(seed: number): string {
  const throwDice = dice(seed);
  const strand = (radius: number, colour: string) => {
    const [start, sweep] = [throwDice() * 6.3, 2 + throwDice() * 3.4];
    const off = [throwDice() * 18 - 9, throwDice() * 18 - 9] as const;
    const line = Array.from({ length: 9 }, (_, index): Touch => {
      // Nine points make eight steps, so the last one lands on the full sweep: a sweep of 4
      // radians moves on by 0.5 each time.
      const angle = start + (sweep * index) / 8;
      const wobble = radius + Math.sin(angle * 3 + seed) * 5;
      return [off[0] + Math.cos(angle) * wobble, off[1] + Math.sin(angle) * wobble, 5.4];
    });
    // stroke takes its points as text, x y thickness with commas between them, so the numbers are
    // rounded to one decimal and joined that way.
    const text = line.map((touch) => touch.map((value) => value.toFixed(1)).join(' ')).join(', ');
    return stroke(text, '#A8542E', 'transform="translate(1.5 2.5)" opacity=".8"') + stroke(text, colour);
  };
  // Later strands lie on top and keep nearer the middle, which builds a heap: the radius can reach
  // 90 for the first strand but only 53.5 for the last.
  const strands = Array.from({ length: 74 }, (_, index) =>
    strand(
      8 + throwDice() * (82 - index * 0.5),
      ['#F2B95A', '#FFD07C', '#E8A548', '#FFDF9E'][Math.floor(throwDice() * 4)] as string,
    ),
  );
  const leaf = (x: number, y: number, turn: number) =>
    moved(
      solid(
        'M-16 0C-8 -12 8 -12 18 0C8 10 -8 10 -16 0Z',
        { base: '#5E7F4A', light: '#A8C878', shade: '#34502F' },
        4,
      ) + stroke('-13 0 1, 14 0 1', '#34502F'),
      x,
      y,
      turn,
    );
  // Layers run from the rim inwards. The inner disc has a dark light and a pale shade, the reverse
  // of the outer one, so it looks hollow instead of raised. Sauce and leaves must follow the
  // strands to lie on them.
  return (
    shadow(136) +
    solid(disc(136), { base: '#F6E2CE', light: '#FFF8EA', shade: '#D0A090' }, 10) +
    `<circle r="126" fill="none" stroke="#C9485A" stroke-width="3" opacity=".8"/>` +
    solid(disc(102), { base: '#EED3BE', light: '#D9AE9C', shade: '#FFF4E2' }, 8) +
    shape(disc(88), '#B8622E', `transform="translate(4 7)" opacity=".6" ${blurred(6)}`) +
    group(strands.join('')) +
    solid(
      'M-30 -16C-34 -40 0 -46 24 -34C44 -20 38 12 18 24C-6 32 -30 18 -30 -16Z',
      { base: '#C92F30', light: '#F2694A', shade: '#8A1428' },
      9,
    ) +
    [
      [-8, -14],
      [14, 2],
      [-4, 12],
    ]
      .map(([x = 0, y = 0]) =>
        solid(
          `M${x - 9} ${y}A9 8 0 1 1 ${x + 9} ${y}A9 8 0 1 1 ${x - 9} ${y}Z`,
          { base: '#A01C2E', light: '#FF8A5E' },
          4,
        ),
      )
      .join('') +
    leaf(4, -24, -30) +
    leaf(20, -14, 40)
  );
}

/** A noodle that leads from one plate to the other, and forms a heart on its way. */
function noodle(): string {
  // Both ends lie about 80 from the centre of their plate, among the pasta: (374, 398) against
  // (300, 372), and (712, 384) against (786, 352). A plate that moves needs new numbers here.
  const line =
    '374 398 6, 420 424 6, 462 440 6, 500 446 6, 532 442 6, 516 420 6, 498 400 6, 504 384 6, 522 384 6, 536 400 6, 550 384 6, 570 386 6, 574 404 6, 556 424 6, 540 444 6, 580 450 6, 630 438 6, 676 408 6, 712 384 6';
  // The pattern meets only a thickness of 6, before a comma or at the end, so '374 398 6,' becomes
  // '374 398 5,' and the darker line below shows as an edge. Any other thickness would stay as it
  // is.
  return (
    stroke(line, '#4A0E24', `transform="translate(3 6)" opacity=".55" ${blurred(2)}`) +
    stroke(line, '#D98A3A', 'transform="translate(.8 1.4)"') +
    stroke(line.replace(/ 6(,|$)/g, ' 5$1'), '#FFD688')
  );
}

const fork = () =>
  stroke('4 -66 5, 6 20 9, 6 92 13', '#2A0A1C', `transform="translate(6 9)" opacity=".45" ${blurred(4)}`) +
  stroke('0 -30 7, 0 30 7, 0 92 13', '#C9A8A0') +
  stroke('-2 -26 2, -2 30 2, -3 90 4', '#FFF1E0') +
  [-12, -4, 4, 12]
    .map(
      (x) =>
        stroke(`${x} -84 3.4, ${x} -56 4, ${x * 0.6} -34 6`, '#C9A8A0') +
        stroke(`${x - 0.8} -82 1, ${x - 0.8} -58 1.4, ${x * 0.6} -38 1`, '#FFF1E0'),
    )
    .join('');

/**
 * wine sets the radius of the drink: 0.8 gives 36 and 0.5 gives 31.5. Values up to 1 keep it
 * within the glass, whose radius is 45.
 */
const glass = (wine: number) =>
  shadow(44) +
  shape(disc(45), '#FFE9D6', 'opacity=".28"') +
  solid(disc(24 + wine * 15), { base: '#8A1230', light: '#D1323E', shade: '#4A0620' }, 8, [0.5, 0.8]) +
  `<circle r="45" fill="none" stroke="#FFF4E4" stroke-width="2.4" opacity=".75"/>` +
  stroke('-32 -20 1, -20 -32 5, -4 -38 1', '#FFFDF6', 'opacity=".9"') +
  stroke('24 26 1, 32 16 3, 36 4 1', '#FFFDF6', 'opacity=".5"');

/**
 * The bar with the handles goes first, so the pot hides its middle and 32 show at each side. The
 * sauce has its light and shade reversed, as in the plate, to sink it below the rim.
 */
const pot = () =>
  shadow(94) +
  solid('M-126 -14H126V14H-126Z', { base: '#3A4F5E', light: '#8FB0B4', shade: '#1E2C3E' }, 6) +
  solid(disc(94), { base: '#44606E', light: '#9CC0BE', shade: '#243646' }, 10) +
  solid(disc(80), { base: '#B02A2C', light: '#7A1020', shade: '#E8583E' }, 12) +
  [
    [-30, -20, 9],
    [10, -34, 6],
    [34, 6, 11],
    [-12, 26, 7],
    [-46, 14, 5],
    [12, 44, 5],
  ]
    .map(
      ([x, y, r]) =>
        `<circle cx="${x}" cy="${y}" r="${r}" fill="#E8583E"/><circle cx="${Number(x) - 2}" cy="${Number(y) - 2}" r="${Number(r) * 0.35}" fill="#FFC09A"/>`,
    )
    .join('') +
  stroke('18 14 30, 30 20 26, 40 24 10', '#A8683E') +
  stroke('36 22 10, 90 52 10, 150 88 12', '#A8683E') +
  stroke('36 19 3, 90 49 3, 148 84 4', '#E0A868') +
  stroke(
    '-20 -60 8, -44 -96 16, -20 -130 22, -50 -170 30',
    '#F3D9D0',
    `opacity=".35" ${sprayed('#F3D9D0', 7)}`,
  );

const bread = () =>
  shape('M-110 -44H110V48H-110Z', '#2A0A1C', `transform="translate(8 12)" opacity=".45" ${blurred(8)}`) +
  solid(
    'M-108 -44C-112 -50 104 -52 110 -44V46C104 54 -104 52 -108 46Z',
    { base: '#B0703E', light: '#E0A868', shade: '#7A4230' },
    7,
  ) +
  solid(
    'M-92 4C-96 -30 -50 -34 0 -32C56 -34 96 -26 94 4C94 32 46 34 0 32C-48 34 -92 32 -92 4Z',
    { base: '#D9984E', light: '#FFD69A', shade: '#9A5530' },
    12,
  ) +
  [-56, -20, 16, 52].map((x) => stroke(`${x - 8} -20 2, ${x + 4} 0 9, ${x + 6} 22 2`, '#FFE6BC')).join('');

/**
 * Each hole is a dark disc with a paler one of three quarters its radius, shifted by 1.5 and 2, so
 * a dark crescent remains at the upper left.
 */
const cheese = () =>
  shape('M-60 34L60 20V-20L-40 -40Z', '#2A0A1C', `transform="translate(8 12)" opacity=".45" ${blurred(7)}`) +
  solid('M-62 30L58 22L62 -14L-34 -44Z', { base: '#F2BE58', light: '#FFE7A8', shade: '#C07A34' }, 8) +
  [
    [-20, -10, 8],
    [14, 4, 6],
    [38, -4, 4],
    [-36, 14, 5],
  ]
    .map(
      ([x, y, r]) =>
        `<circle cx="${x}" cy="${y}" r="${r}" fill="#C98438"/><circle cx="${Number(x) + 1.5}" cy="${Number(y) + 2}" r="${Number(r) * 0.75}" fill="#DC9C46"/>`,
    )
    .join('');

const tomatoes = () =>
  stroke('-72 -10 4, -20 -22 4, 40 -12 4, 70 -24 3', '#5E7F4A') +
  [
    [-54, 10, 27],
    [2, 4, 29],
    [52, 12, 25],
  ]
    .map(([x = 0, y = 0, r = 0]) =>
      moved(
        shape(disc(r), '#2A0A1C', `transform="translate(6 10)" opacity=".5" ${blurred(5)}`) +
          solid(disc(r), { base: '#D1322E', light: '#FF8A5E', shade: '#8A1428' }, 9) +
          [0, 72, 144, 216, 288]
            .map((turn) => moved(shape('M0 0C3 -6 2 -12 0 -16C-3 -12 -3 -6 0 0Z', '#5E7F4A'), 0, -2, turn))
            .join(''),
        x,
        y,
      ),
    )
    .join('');

/** Three candles, seen from above. */
const candles = () =>
  [
    [-40, -22, 17],
    [6, -40, 15],
    [34, -6, 18],
  ]
    .map(([x = 0, y = 0, r = 0]) =>
      moved(
        shape(disc(r + 5), '#2A0A1C', `transform="translate(6 9)" opacity=".45" ${blurred(5)}`) +
          solid(disc(r + 5), { base: '#E0A03E', light: '#FFE7A8', shade: '#8E4A2E' }, 4) +
          shape(disc(r), '#FFF0D0') +
          shape(disc(r * 0.62), '#FF9A45', sprayed('#FF9A45', 3)) +
          glow(0, 0, 46, '#FF9A45', 0.5) +
          shape('M0 9C-8 2 -6 -8 1 -18C8 -8 9 2 0 9Z', '#FFFBEA'),
        x,
        y,
      ),
    )
    .join('');

function basil(): string {
  const throwDice = dice(31);
  const leaves = Array.from({ length: 46 }, () => {
    // The power 0.6 crowds the leaves slightly towards the middle: a throw of 0.5 gives 41, where
    // a square root, which spreads them evenly, would give 44. The reach of 62 lets some hang over
    // the pot, whose radius is 56.
    const [angle, distance] = [throwDice() * 6.3, throwDice() ** 0.6 * 62];
    const green = [
      { base: '#4E6E42', light: '#8FB068' },
      { base: '#5E7F4A', light: '#A8C878' },
      { base: '#34502F', light: '#6E9050' },
    ][Math.floor(throwDice() * 3)] ?? { base: '#4E6E42' };
    // moved takes degrees, so the angle is converted from radians. It turns the longer end of each
    // leaf outwards.
    return moved(
      shape('M-16 0C-8 -13 10 -13 20 0C10 12 -8 12 -16 0Z', green.base) +
        shape('M-16 0C-8 -13 10 -13 20 0Z', green.light ?? '', 'opacity=".75"'),
      Math.cos(angle) * distance,
      Math.sin(angle) * distance,
      (angle * 180) / Math.PI,
      0.9 + throwDice() * 0.4,
    );
  });
  return (
    shadow(58) +
    solid(disc(56), { base: '#B8584A', light: '#F0926A', shade: '#7A3040' }, 7) +
    shape(disc(46), '#3A1A1E') +
    leaves.join('')
  );
}

const napkin = () =>
  shape('M986 250L1060 238L1090 470L1000 478Z', '#2A0A1C', `opacity=".4" ${blurred(8)}`) +
  solid('M978 240L1056 230L1092 460L996 468Z', { base: '#F0D8C4', light: '#FFF6E6', shade: '#C99A90' }, 9) +
  stroke('1020 238 2, 1030 340 4, 1046 462 2', '#C99A90');

/** A recipe. Somebody has crossed out one of its lines, and drawn a heart. */
const note = () =>
  shape('M-76 -46H76V50H-76Z', '#2A0A1C', `transform="translate(5 9)" opacity=".45" ${blurred(6)}`) +
  solid('M-76 -46L74 -48L77 46L40 52L-78 50Z', { base: '#FFEFD6', shade: '#E0B8A0' }, 7) +
  shape('M77 46L40 52L46 36Z', '#D9A890') +
  [-26, -10, 6, 22]
    .map((y, index) =>
      stroke(`-60 ${y} 2, -20 ${y - 1.5} 2.4, ${[40, 56, 20, 34][index]} ${y} 1.4`, '#9C6A70'),
    )
    .join('') +
  stroke('-62 7 3, -20 3 4, 22 8 2', '#D1322E') +
  stroke('36 26 2, 40 18 3, 46 22 3, 44 30 3, 36 38 3, 28 30 3, 28 22 3, 34 20 3, 37 26 2', '#D1322E');
