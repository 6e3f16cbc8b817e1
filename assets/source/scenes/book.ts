/*
 * Paints a fireside scene as one string of SVG markup, joined from back to front, so whatever
 * comes later covers what came before. Helpers draw their object either in place, in scene
 * coordinates, or around an origin of their own, and the main function then moves, turns or
 * mirrors the latter. Points of a stroke are written as x, y and width, which lets lines swell and
 * taper. Most shapes near the fire share one light direction, while the cat and the socks have
 * their own.
 */
import { blurred, moved, oval, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { glow } from './stage';

/** Where the light comes from: the fire stands behind everything. */
const FIRE: Point = [0, -1];

/** One book and two mugs by the fire. Above it, one sock of each partner is drying. */
export function book(): string {
  // The order is the depth: wall, fireplace, floor, firelight on the floor, then the things that
  // stand on it, and the warm glow over everything. A horizontal scale of -1 mirrors an object, so
  // the left mug has its handle on the left. The book shrinks to 0.9 and moves by 54, which keeps
  // its spine in the middle: 540 × 0.9 + 54 = 540.
  return (
    shape('M0 0H1080V720H0Z', '#3E1630') +
    panelling() +
    fireplace() +
    shape('M-20 352H1100V760H-20Z', '#5A2238') +
    shape('M240 352H840L1000 470H80Z', '#E8683E', `opacity=".55" ${sprayed('#E8683E', 26, 1.3)}`) +
    moved(cat(), 868, 410) +
    moved(sock('#C92F3E'), 286, 78, 3) +
    moved(sock('#4E8A8C'), 794, 78, -3, -1, 1) +
    blanket() +
    moved(mug('#D93444', '#7D1238'), 446, 474, 0, -1, 1) +
    moved(mug('#4E8A8C', '#27485A'), 634, 474) +
    moved(openBook(), 54, 44, 0, 0.9) +
    glow(540, 250, 300, '#FF8A3E', 0.2)
  );
}

/**
 * Two panels on each side of the fireplace, whose shelf spans 222 to 858. The light colour is
 * darker than the shade colour here, so the panels look sunk into the wall instead of raised.
 */
function panelling(): string {
  return [20, 130, 860, 970]
    .map((x) =>
      solid(`M${x} 40H${x + 92}V330H${x}Z`, { base: '#4A1C38', light: '#2A0E22', shade: '#7A3048' }, 7),
    )
    .join('');
}

/**
 * Works from the wall inwards: bricks, arch, dark opening, fire and logs, then the shelf with its
 * objects and a glow on top.
 */
function fireplace(): string {
  const throwDice = dice(12);
  const bricks: string[] = [];
  for (let row = 0; row < 13; row += 1) {
    // Odd rows start 30 further left, half of the 60 that a brick and its joint take up, so the
    // joints are staggered. Bricks may stick out on both sides and at the bottom, since the whole
    // wall is clipped to its rectangle afterwards.
    for (let x = 252 - (row % 2) * 30; x < 830; x += 60) {
      // Needs a throw of at least 0 and below 1. A throw of 1 would give index 4, past the last
      // colour, and the cast would hide that from the type checker.
      const colour = ['#7E3340', '#8E3C44', '#6E2A3A', '#9A4648'][Math.floor(throwDice() * 4)] as string;
      bricks.push(shape(`M${x} ${78 + row * 22}H${x + 57}V${97 + row * 22}H${x}Z`, colour));
    }
  }
  // Used twice, as the dark opening and as the clip for flames, sparks and logs, so both change
  // together.
  const mouth = 'M350 356V220C350 130 450 112 540 112C630 112 730 130 730 220V356Z';
  // The flames are raised by 22, which puts their flat bottoms at 328. The logs follow them and
  // hide that edge.
  return (
    within(['M252 70H828V356H252Z'], shape('M252 70H828V356H252Z', '#4A1A2C') + bricks.join('')) +
    solid(
      'M334 356V220C334 110 446 94 540 94C634 94 746 110 746 220V356Z',
      { base: '#C9705A', light: '#FFC090', shade: '#7A3040' },
      8,
      [0, 1],
    ) +
    solid(mouth, { base: '#220A18', light: '#7A2430' }, 22, [0, 1]) +
    within([mouth], moved(fire(), 0, -22) + logs()) +
    solid('M222 50H858V76H222Z', { base: '#8A4444', light: '#E89A74', shade: '#4A1E2E' }, 8, [0, 1]) +
    mantel() +
    glow(540, 300, 170, '#FF8A3E', 0.45)
  );
}

/**
 * Flames stand on the line y = 350 and go from large dark red ones to small pale ones, each colour
 * on top of the one before, which makes the middle look hottest.
 */
function fire(): string {
  // The base is centred on x, and the tip lies at x + lean and 350 - height. With 510, 110, 196
  // and 10, the base runs from 455 to 565 and the tip is at 520, 154.
  const tongue = (x: number, width: number, height: number, lean: number, colour: string) => {
    const w = width / 2;
    return shape(
      `M${x - w} 350C${x - w * 1.5} ${350 - height * 0.34} ${x - w * 0.1 + lean * 0.1} ${350 - height * 0.5} ${x + lean} ${350 - height}C${x + lean + w * 0.2} ${350 - height * 0.7} ${x + w * 1.7} ${350 - height * 0.44} ${x + w} 350Z`,
      colour,
    );
  };
  // Rows mix numbers with a colour, so TypeScript sees each value as either type. The conversions
  // below only settle the type and change no value.
  return (
    [
      [440, 90, 130, -14, '#C9323A'],
      [510, 110, 196, 10, '#C9323A'],
      [590, 110, 176, -10, '#C9323A'],
      [652, 84, 120, 18, '#C9323A'],
      [456, 66, 96, -4, '#F2683A'],
      [520, 86, 150, 14, '#F2683A'],
      [588, 84, 132, -6, '#F2683A'],
      [640, 60, 84, 10, '#F2683A'],
      [484, 50, 78, 4, '#FFAE4E'],
      [532, 60, 108, 6, '#FFAE4E'],
      [590, 56, 92, 0, '#FFAE4E'],
      [536, 36, 68, 4, '#FFE7A8'],
      [586, 32, 54, 0, '#FFE7A8'],
    ]
      .map(([x, width, height, lean, colour]) =>
        tongue(Number(x), Number(width), Number(height), Number(lean), String(colour)),
      )
      .join('') + sparks()
  );
}

/**
 * Sparks scatter over the whole width of the flames. They belong to the fire's markup, so they
 * rise with it by 22, and the opening cuts off those that land outside the arch.
 */
function sparks(): string {
  const throwDice = dice(19);
  return Array.from(
    { length: 26 },
    () =>
      `<circle cx="${420 + throwDice() * 240}" cy="${130 + throwDice() * 160}" r="${0.8 + throwDice() * 1.8}" fill="#FFD98A"/>`,
  ).join('');
}

/** Logs, stacked with their sawn ends towards the room. */
const logs = () =>
  shape('M400 356L420 322H660L680 356Z', '#3A1420') +
  [
    [432, 336],
    [475, 338],
    [518, 335],
    [561, 338],
    [604, 336],
    [647, 337],
    [496, 303],
    [583, 303],
    [540, 301],
  ]
    .map(
      ([x = 0, y = 0]) =>
        oval(x, y, 19, 18, '#B8683E', 'stroke="#3A1420" stroke-width="6"') +
        oval(x, y, 9, 8, 'none', 'stroke="#7A3430" stroke-width="2"') +
        oval(x, y, 2, 2, '#7A3430'),
    )
    .join('');

/**
 * Everything here stands on y = 50, the top edge of the shelf.
 */
const mantel = () =>
  // A clock, a photograph and a candle.
  solid('M300 50V12C300 -8 360 -8 360 12V50Z', { base: '#6E3038', light: '#E89A74' }, 5, [0, 1]) +
  `<circle cx="330" cy="22" r="17" fill="#FFE9CC"/>` +
  stroke('330 22 2, 330 10 2', '#4A1A2C') +
  stroke('330 22 2, 339 26 2', '#4A1A2C') +
  solid('M696 50L704 4H762L756 50Z', { base: '#D9A04E', light: '#FFE0A0' }, 4, [0, 1]) +
  shape('M704 44L710 10H755L751 44Z', '#5E3A5E') +
  shape('M712 44C714 30 722 30 726 36C730 28 742 28 744 44Z', '#F2A67A') +
  stroke('448 50 12, 448 26 11', '#F3D9BE') +
  shape('M448 22C442 14 444 8 449 0C454 8 455 14 448 22Z', '#FFD98A') +
  glow(448, 12, 26, '#FFC46B', 0.7);

/**
 * The origin is the middle of the upper edge, where the sock hangs, and the toe points right. The
 * light comes from the toe's side; mirroring the second sock flips both, so the two socks point
 * towards the fire and are lit by it. The wool bands are wider than the leg, 60 against 44, so
 * that they reach both edges.
 */
function sock(colour: string): string {
  const d = 'M-22 0H22V76C34 86 62 92 64 112C64 132 40 134 20 126C-4 118 -24 112 -24 88Z';
  const wool = '#FFE3C4';
  return solid(
    d,
    { base: colour, light: '#FF9A6A' },
    5,
    [1, 0.2],
    shape('M-30 0H30V20H-30ZM-30 38H30V45H-30ZM-30 56H30V63H-30Z', wool) +
      oval(-22, 106, 20, 20, wool) +
      oval(64, 120, 20, 26, wool),
  );
}

/** A mug, its foot at the origin and its handle to the right. */
const mug = (base: string, shade: string) =>
  oval(0, 2, 50, 10, '#2A0A1C', `opacity=".55" ${blurred(5)}`) +
  stroke('34 -62 11, 60 -58 11, 58 -28 11, 32 -18 11', base) +
  solid('M-40 -78H40C42 -30 36 4 0 4C-36 4 -42 -30 -40 -78Z', { base, light: '#FFA878', shade }, 9, FIRE) +
  oval(0, -78, 40, 10, '#FFE9CF') +
  oval(0, -77, 34, 7, '#6E3028') +
  shape(
    'M0 -44C4 -56 18 -52 15 -40C13 -33 5 -28 0 -23C-5 -28 -13 -33 -15 -40C-18 -52 -4 -56 0 -44Z',
    '#FFE9CF',
  ) +
  stroke('0 -90 3, -9 -108 9, 5 -128 9, -3 -150 2', '#FFF0DF', `opacity=".55" ${blurred(2.5)}`);

function blanket(): string {
  const d = 'M190 430C400 420 680 420 890 430C950 520 1010 640 1060 760H20C70 640 130 520 190 430Z';
  const threads: string[] = [];
  // Fifteen lengthwise stripes around the middle, wide ones at even numbers and narrow ones at
  // odd. For negative odd numbers the remainder is -1, which still counts as true, so both sides
  // match.
  for (let index = -7; index <= 7; index += 1) {
    const wide = index % 2 ? 10 : 30;
    // Stripes spread towards the viewer: their distance is 50 at y = 430 and 50 + 330 × 0.14 =
    // 96.2 at y = 760. The stroke widths grow along with it.
    const x = (y: number) => 540 + index * (50 + (y - 430) * 0.14);
    threads.push(
      stroke(
        `${x(420)} 420 ${wide * 0.8}, ${x(560)} 560 ${wide}, ${x(760)} 760 ${wide * 1.3}`,
        index % 2 ? '#F2C27E' : '#7A1A38',
        `opacity="${index % 2 ? 0.4 : 0.5}"`,
      ),
    );
  }
  // Cross stripes become thicker and lie further apart towards the front, for the same perspective
  // as the lengthwise ones.
  for (const [y, wide, colour] of [
    [470, 22, '#7A1A38'],
    [506, 6, '#F2C27E'],
    [552, 28, '#7A1A38'],
    [598, 8, '#F2C27E'],
    [660, 34, '#7A1A38'],
  ] as const) {
    threads.push(
      stroke(
        `60 ${y + 30} ${wide}, 300 ${y - 4} ${wide}, 420 ${y - 8} ${wide}, 536 ${y + 14} ${wide}, 650 ${y - 8} ${wide}, 780 ${y - 4} ${wide}, 1020 ${y + 30} ${wide}`,
        colour,
        `opacity="${colour === '#7A1A38' ? 0.5 : 0.4}"`,
      ),
    );
  }
  return (
    shape(d, '#2A0A1C', `transform="translate(0 6)" opacity=".5" ${blurred(8)}`) +
    solid(d, { base: '#B9384A', light: '#FFA070', shade: '#5A1230' }, 10, FIRE, threads.join(''))
  );
}

function openBook(): string {
  const left = 'M540 508C470 480 372 482 286 504L244 676C344 650 462 656 540 692Z';
  const right = 'M540 508C610 480 708 482 794 504L836 676C736 650 618 656 540 692Z';
  const paper = { base: '#FBE7CE', light: '#FFC890', shade: '#D9A88E' };
  // Both pages share this code: side mirrors each distance from the spine at x = 540.
  const text = (side: -1 | 1) =>
    Array.from({ length: 9 }, (_, row) => {
      const y = 526 + row * 15.5;
      // Lines lower on the page are nearer, so they get longer, up to 1.144 times in the last row.
      const grow = 1 + row * 0.018;
      const x = (distance: number) => 540 + side * distance * grow;
      // The first rows end at 214, 206 and 198, and then the pattern repeats for a ragged margin.
      // The last row stops at 150, like the end of a paragraph. On the right page it ends at 540 +
      // 150 × 1.144 = 711.6.
      const end = row === 8 ? 150 : 214 - (row % 3) * 8;
      return stroke(
        `${x(38)} ${y + 1} 2.6, ${x(end * 0.55)} ${y - 12} 2.8, ${x(end)} ${y - 10 + row * 0.4} 2.4`,
        '#8E5A62',
        'opacity=".75"',
      );
    }).join('');
  // Shadow, cover, pages and the groove of the spine, in this order. The cover is a little larger
  // than the pages, so a red rim stays visible.
  return (
    shape(
      'M230 694C340 664 470 668 540 704C610 668 740 664 850 694L806 500C700 470 380 470 274 500Z',
      '#2A0A1C',
      `transform="translate(0 16)" opacity=".55" ${blurred(12)}`,
    ) +
    solid(
      'M226 692C340 664 466 670 540 708C614 670 740 664 854 692L806 498C700 474 610 476 540 504C470 476 380 474 274 498Z',
      { base: '#8E1A38', light: '#FF8A5E' },
      6,
      FIRE,
    ) +
    solid(left, paper, 11, FIRE, text(-1)) +
    solid(right, paper, 11, FIRE, text(1)) +
    stroke('540 508 3, 538 600 14, 540 694 4', '#B07A6E', sprayed('#B07A6E', 6)) +
    // A paper clip holds the next pages together, so that nobody reads on alone.
    stroke('806 560 3, 842 566 3, 846 580 3, 812 576 3, 810 566 3, 836 570 3', '#D1322E')
  );
}

/** It sits and dozes, its paws side by side. */
function cat(): string {
  const fur = { base: '#D9824A', light: '#FFC488', shade: '#8E4238' };
  // The cat sits to the right of the fire, so its light comes mainly from the left.
  const lit: Point = [-0.9, -0.4];
  // Ear, closed eye, half a mouth, whiskers, leg and paw of the right side. A side of -1 mirrors
  // them across x = 0, so the parts that meet in the middle must start there.
  const half = (side: number) =>
    moved(
      solid('M12 -160L40 -184L44 -140Z', fur, 3, lit) +
        shape('M24 -160L36 -172L38 -152Z', '#F2A08A') +
        stroke('9 -133 1.5, 18 -128 3.4, 27 -133 1.5', '#3A1420') +
        stroke('0 -118 2, 5 -113 2, 11 -116 1.5', '#3A1420') +
        stroke('26 -118 1.4, 60 -122 1', '#FFE9CF') +
        stroke('26 -113 1.4, 58 -108 1', '#FFE9CF') +
        oval(42, -6, 17, 9, '#F3CDA8') +
        stroke('16 -58 20, 14 -30 19, 13 -6 18', '#E8985A') +
        oval(13, -2, 12, 9, '#FFE9CF'),
      0,
      0,
      0,
      side,
      1,
    );
  // The tail comes before the body and the head after it, so that each overlaps correctly. The
  // halves must follow the head, or it would cover the eyes and mouth. The paws rest near y = 0,
  // which makes the origin the spot on the floor.
  return (
    oval(10, 2, 76, 12, '#2A0A1C', `opacity=".6" ${blurred(5)}`) +
    stroke('40 -12 17, 84 -20 16, 94 -56 15, 84 -88 14, 96 -106 11', '#C06A42') +
    solid('M-26 -110C-40 -80 -62 -50 -52 -4H52C62 -50 40 -80 26 -110Z', fur, 9, lit) +
    stroke('0 -54 3, 0 -4 9', fur.shade) +
    oval(0, -80, 18, 24, '#FFE9CF') +
    solid('M-45 -128C-46 -178 46 -178 45 -128C44 -88 -44 -88 -45 -128Z', fur, 6, lit) +
    half(-1) +
    half(1) +
    shape('M-5 -124H5L0 -117Z', '#B8404A')
  );
}
