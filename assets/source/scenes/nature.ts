/*
 * Composes a sunset landscape as one string of SVG, laid down from far to near: sky and sun, hills
 * with a river between them, then tree, couple and meadow. Nearer hills hide the lower part of
 * what lies behind, so the order of the calls carries the depth. Each solid is given a direction
 * for its lit side, either SUN or one of its own. Crown, tufts and meadow each start their own
 * dice, so a change to one leaves the others alone.
 */
import { blurred, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point, through } from '@/assets/source/vector';
import { bands, cloud, glow, land } from './stage';

/**
 * Points up and to the right, since y grows downwards.
 */
const SUN: Point = [0.75, -0.7];

/** Two people on a hill at sunset, under a tree that leans as they do. */
export function nature(): string {
  return (
    bands([
      [0, '#43204A'],
      [60, '#7A2F5B'],
      [130, '#B8455A'],
      [205, '#E5684F'],
      [275, '#FA9A58'],
      [330, '#FFC978'],
    ]) +
    glow(690, 330, 240, '#FFB35C', 0.7) +
    shape('M626 318A64 64 0 1 1 754 318A64 64 0 1 1 626 318Z', '#FFF0C4') +
    cloud(930, 120, 1.1, '#A23A5E', '#F98A62') +
    cloud(560, 84, 0.7, '#8A3560', '#E8685A') +
    cloud(1010, 236, 0.9, '#F08058', '#FFD08C') +
    cloud(500, 250, 0.6, '#F58B5A', '#FFD08C') +
    balloon() +
    stroke('596 178 1, 606 170 4, 614 178 2, 624 168 4, 634 174 1', '#6B2450') +
    stroke('640 206 1, 647 200 3, 653 206 2, 661 198 3, 668 203 1', '#6B2450') +
    solid(
      land(
        '-60 330, 60 300, 150 322, 240 284, 330 322, 470 306, 590 350, 740 340, 850 282, 900 300, 990 262, 1140 300',
      ),
      { base: '#CC5F62', light: '#FFB27A' },
      9,
      SUN,
    ) +
    shape(land('-60 392, 200 366, 500 378, 800 366, 1140 380'), '#FFCE8E', `opacity=".55" ${blurred(14)}`) +
    solid(
      land('-60 380, 90 360, 230 380, 380 366, 520 400, 700 384, 860 348, 1000 374, 1140 336'),
      { base: '#9C3F5C', light: '#F08A62', shade: '#7A3056' },
      12,
      SUN,
    ) +
    river() +
    solid(
      land('420 900, 560 640, 690 560, 820 520, 930 460, 1040 440, 1140 404'),
      { base: '#6E2B50', light: '#E8685A' },
      12,
      [0.1, -1],
    ) +
    [
      [980, 452, 0.8],
      [1012, 446, 1.1],
      [1050, 438, 0.9],
      [880, 492, 0.7],
      [852, 506, 0.9],
    ]
      .map(([x = 0, y = 0, size = 1]) => moved(fir(), x, y, 0, size))
      .join('') +
    solid(
      land('-60 470, 80 448, 240 430, 360 436, 470 476, 580 556, 660 640, 720 760'),
      { base: '#4A1E40', light: '#F0785A' },
      11,
      [0.35, -0.9],
    ) +
    tufts() +
    tree() +
    moved(pair(), 402, 448) +
    meadow()
  );
}

function balloon(): string {
  const skin =
    'M0 -34C8 -52 34 -56 44 -38C54 -16 30 10 6 34L-6 34C-30 10 -54 -16 -44 -38C-34 -56 -8 -52 0 -34Z';
  // The light comes from below and from the left, because the sun's disc is centred on (690, 318)
  // and the balloon hangs at (828, 178).
  return moved(
    solid(skin, { base: '#B3263F', light: '#FF8A5E' }, 12, [-0.3, 0.8]) +
      stroke('-16 -44 1, -20 -10 3, -4 34 1', '#7D1238', 'opacity=".6"') +
      stroke('18 -46 1, 20 -10 3, 4 34 1', '#7D1238', 'opacity=".6"') +
      stroke('-5 34 1.2, -4 48 1.2', '#5A1C3C') +
      stroke('5 34 1.2, 4 48 1.2', '#5A1C3C') +
      shape('M-7 47H7L5 58H-5Z', '#5A1C3C') +
      glow(0, 40, 9, '#FFE9A8', 0.9),
    828,
    178,
    5,
    0.8,
  );
}

function river(): string {
  const bed = through(
    '700 392, 640 404, 690 420, 770 436, 700 462, 610 488, 640 524, 760 560, 800 760, 480 760, 560 640, 540 560, 520 500, 600 452, 668 434, 610 416, 620 396',
  );
  // The rectangle runs from x 400 to 900, far wider than the bed, so it relies on within to crop
  // it to the water.
  return within(
    [bed],
    shape(bed, '#FFC27A') +
      shape('M400 470H900V800H400Z', '#E8685A', sprayed('#E8685A', 30, 1.3)) +
      stroke('640 408 1, 690 410 3, 720 408 1', '#FFF0C4') +
      stroke('640 446 1, 690 448 4, 740 444 1', '#FFF0C4') +
      stroke('560 490 1, 620 494 5, 660 488 1', '#FFE2A8'),
  );
}

const fir = () =>
  solid(
    'M0 -46L9 -26L5 -27L14 -10L8 -11L17 6H-17L-8 -11L-14 -10L-5 -27L-9 -26Z',
    { base: '#431A3C', light: '#C24A5A' },
    4,
    [-0.8, -0.3],
  );

/** A crown of single leaves: the dark ones lie deep inside, the bright ones towards the sun. */
function crown(): string {
  const throwDice = dice(5);
  const boughs = [
    [142, 222, 74],
    [226, 160, 84],
    [308, 216, 74],
    [196, 252, 76],
    [270, 264, 62],
  ] as const;
  const leaf = (x: number, y: number, size: number, turn: number, colour: string) =>
    moved(shape('M-9 0C-5 -7 5 -7 10 0C5 6 -5 6 -9 0Z', colour), x, y, turn, size);
  const layers = [
    { count: 130, reach: 1.02, colours: ['#2E1230', '#381638', '#3A1734'] },
    { count: 110, reach: 0.88, colours: ['#4A1E46', '#56244C', '#6A2A50'] },
    { count: 70, reach: 0.8, colours: ['#8E3556', '#B8485A', '#E8685A', '#FF9A62'] },
  ];
  // Layers form the outer loop, so the dark leaves of all five boughs lie under the brighter ones.
  // With boughs outside, the dark leaves of one would cover the lit leaves of its neighbour.
  return layers
    .map(({ count, reach, colours }, layer) =>
      boughs
        .map(([bx, by, radius]) =>
          Array.from({ length: count }, () => {
            // The square root spreads leaves evenly over the circle; a plain throw would crowd
            // them at the centre.
            const [angle, distance] = [throwDice() * 6.3, Math.sqrt(throwDice()) * radius * reach];
            // Each layer slides further right and up, towards the sun: the brightest moves by
            // about 21 on a bough of radius 74.
            const shift = layer * radius * 0.14;
            const [x, y] = [
              bx + Math.cos(angle) * distance + shift,
              by + Math.sin(angle) * distance * 0.82 - shift,
            ];
            // The dot product of the leaf's place in its bough with the sun's direction, (0.8,
            // -0.6). In the top layer it runs from about -0.8 to 0.8.
            const towardsSun = (Math.cos(angle) * 0.8 - Math.sin(angle) * 0.6) * (distance / radius);
            // In the top layer 0.8 gives tone 4, which the next line caps at 3, and 0.3 gives 1.
            // Below -0.15 the tone is negative, no colour is found and the leaf is left out, so
            // the side away from the sun stays dark.
            const tone = layer === 2 ? Math.floor((towardsSun + 0.15) * 4.4) : Math.floor(throwDice() * 3);
            const colour = colours[Math.min(colours.length - 1, tone)];
            return colour ? leaf(x, y, 0.9 + throwDice() * 0.7, throwDice() * 180, colour) : '';
          }).join(''),
        )
        .join(''),
    )
    .join('');
}

function tree(): string {
  const trunk = through(
    '190 474, 212 420, 208 360, 180 290, 204 284, 228 340, 262 286, 280 294, 246 364, 240 420, 266 468',
  );
  return (
    stroke('230 470 30, 180 540 60, 80 640 110', '#33133A', `opacity=".55" ${blurred(8)}`) +
    solid(trunk, { base: '#3A1734', light: '#E8685A' }, 7, [0.9, -0.2]) +
    crown()
  );
}

/** The couple from behind, leaning together. One scarf lies round both of them. */
function pair(): string {
  const light = '#FFB978';
  const left = through('-34 22, -36 -2, -30 -22, -18 -30, -4 -24, 2 0, 4 22');
  const right = through('-2 22, 0 -4, 8 -24, 20 -32, 32 -24, 40 -2, 40 22');
  // The shadow goes first and falls to the lower left, away from the sun. The scarf goes last,
  // across both bodies, and its second stroke starts about where the first ends, to hang down.
  return (
    stroke('0 18 50, -44 66 60, -110 140 74', '#33133A', `opacity=".5" ${blurred(7)}`) +
    solid(left, { base: '#7A2445', light }, 4, [0.9, -0.5]) +
    solid(right, { base: '#2D3A5C', light }, 4, [0.9, -0.5]) +
    solid(
      through('-22 -40, -14 -54, 0 -52, 6 -40, 0 -28, -14 -27'),
      { base: '#2A0F22', light },
      3.5,
      [0.9, -0.5],
    ) +
    solid(
      through('8 -42, 14 -56, 28 -56, 34 -43, 28 -30, 14 -30'),
      { base: '#5A2A24', light },
      3.5,
      [0.9, -0.5],
    ) +
    shape('M-22 -46C-28 -54 -22 -64 -14 -60C-10 -56 -14 -48 -22 -46Z', '#2A0F22') +
    stroke('-20 -27 7, -4 -22 8, 14 -27 8, 31 -28 6', '#F4C06A') +
    stroke('30 -28 6, 36 -16 7, 33 -2 6', '#F4C06A')
  );
}

/** Tufts of grass on the near hill, lit by the low sun. */
function tufts(): string {
  const throwDice = dice(21);
  return Array.from({ length: 90 }, () => {
    // The power 1.6 favours small depths, so tufts stand thicker towards the back: a throw of 0.5
    // gives 0.33.
    const [x, deep] = [throwDice() * 640, throwDice() ** 1.6];
    // Past x 400 the hill falls away and the last term follows it: at x 600 it adds 124, so the
    // backmost tuft stands at 576, near the hill's edge.
    const y = 452 + deep * 220 + Math.max(0, x - 400) * 0.62;
    const colour = deep < 0.3 ? '#B8485A' : '#6A2A50';
    const size = 5 + deep * 12;
    return [-0.5, 0, 0.6]
      .map((lean) =>
        stroke(`${x} ${y} 2, ${x + lean * size} ${y - size * (1.2 - Math.abs(lean) * 0.4)} 0.4`, colour),
      )
      .join('');
  }).join('');
}

function meadow(): string {
  const throwDice = dice(11);
  const grass = Array.from({ length: 210 }, () => {
    const x = throwDice() * 1140 - 30;
    const sag = 30 * Math.sin((x / 1080) * Math.PI);
    // The sag keeps the grass low in the middle, where it would hide more of the hill: at x 540
    // the height shrinks to 0.4 of itself, while at the sides it stays nearly whole.
    const height = (36 + throwDice() * 74) * (1 - sag / 50);
    const lean = (throwDice() - 0.3) * 40;
    const colour = ['#2A1026', '#3A1730', '#56243E', '#1E0B1C'][Math.floor(throwDice() * 4)] as string;
    return stroke(
      `${x} 730 7, ${x + lean * 0.3} ${730 - height * 0.6} 4, ${x + lean} ${726 - height} 0.6`,
      colour,
    );
  });
  // x and y mark the centre of the flower. size scales the bloom only; the stem keeps its
  // thickness and is rooted at y 740.
  const poppy = (x: number, y: number, size: number) =>
    stroke(`${x - 6} 740 4, ${x - 2} ${(y + 740) / 2} 3, ${x} ${y} 2.5`, '#2A1026') +
    moved(
      solid(
        'M-21 -12C-16 -22 -7 -15 0 -20C8 -14 17 -22 21 -11C24 8 12 17 0 17C-12 17 -24 8 -21 -12Z',
        { base: '#C92A3E', light: '#FF9A62', shade: '#8E1238' },
        7,
        SUN,
      ) +
        stroke('-8 -14 1, -10 0 2, -5 12 1', '#8E1238', 'opacity=".7"') +
        stroke('8 -14 1, 11 0 2, 6 12 1', '#8E1238', 'opacity=".7"'),
      x,
      y,
      -8,
      size,
    );
  return (
    shape(land('-60 668, 200 690, 540 712, 860 690, 1140 660'), '#230D20') +
    grass.join('') +
    poppy(96, 628, 1.1) +
    poppy(158, 664, 0.8) +
    poppy(934, 650, 0.9) +
    poppy(1004, 610, 1.25) +
    poppy(54, 680, 0.7)
  );
}
