/*
 * Builds a sunset river scene as one string of SVG: sky, sun, a town on the far bank, water, and a
 * paved near bank with two bicycles. Joining order is paint order, so each later piece covers the
 * earlier ones. The town is made once and drawn twice, upright and then squashed upside down in
 * the water. Movable things are drawn round an origin of their own and placed by moved; the rest
 * hold picture coordinates.
 */
import { blurred, group, moved, oval, shape, solid, sprayed, stroke } from '@/assets/source/paint';
import { dice } from '@/assets/source/vector';
import { bands, cloud, glow } from './stage';

/** Where the far bank meets the water. */
const BANK = 372;
const IRON = '#2A1230';

/** Two bicycles wait on the embankment, nose to nose. Their riders have walked on. */
export function city(): string {
  // One string serves both the bank and its reflection, so the two show the same houses with the
  // same lit windows.
  const town = skyline() + houses(-20, 400, 5) + houses(690, 1100, 11) + bridge();
  return (
    bands([
      [0, '#3A1D4C'],
      [70, '#6A2C5C'],
      [140, '#A8405E'],
      [205, '#E0665A'],
      [262, '#FA9C62'],
      [310, '#FFCE86'],
    ]) +
    cloud(250, 96, 0.9, '#8A3660', '#F5986A') +
    cloud(900, 70, 0.7, '#6A2C5C', '#E0665A') +
    glow(545, 300, 170, '#FFC070', 0.7) +
    oval(545, 292, 46, 46, '#FFF0C4') +
    town +
    river(town) +
    embankment() +
    moved(lantern(), 176, 612) +
    balloon() +
    moved(bicycle('#E23A48', basket()), 388, 580) +
    moved(bicycle('#5FA8A4'), 702, 580, 0, -1, 1)
  );
}

const box = (x: number, y: number, width: number, height: number) =>
  `M${x} ${y}h${width}v${height}h${-width}Z`;
const rod = (d: string, colour: string, width: number) =>
  shape(
    d,
    'none',
    `stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`,
  );

/**
 * The low stretch from x 496 to 600, with its top at y 322, leaves most of the sun in view. The
 * outline ends at a literal 372, as the bridge does, so both must be moved by hand if BANK
 * changes.
 */
const skyline = () =>
  shape(
    'M380 372V270H404V250H412C412 226 426 216 434 212V186H438V212C446 216 460 226 460 250H468V300H496V322H600V296H628V240H636L648 160L660 240H668V280H710V372Z',
    '#D2686A',
  );

function houses(from: number, to: number, seed: number): string {
  const throwDice = dice(seed);
  const row: string[] = [];
  for (let x = from, index = 0; x < to - 30; index += 1) {
    // Houses grow with their distance from x 500. At x = -20 and a throw of 0.5, 520 / 190 rounds
    // to 3, so the house has 6 floors and its top lies at 372 - 174 - 14 = 184.
    const [columns, floors] = [3 + (index % 2), 3 + Math.round(Math.abs(x - 500) / 190 + throwDice() - 0.5)];
    const [width, top] = [columns * 21 + 12, BANK - floors * 29 - 14];
    const base = ['#7C3154', '#5E2850', '#9A4058'][index % 3] as string;
    const windows = Array.from({ length: columns * floors }, (_, at) =>
      shape(
        box(x + 11 + (at % columns) * 21, top + 12 + Math.floor(at / columns) * 29, 11, 17),
        throwDice() < 0.45 ? '#FFCB78' : '#3E1A40',
      ),
    );
    // H is absolute and l is relative, yet both roofs end at x + width + 3, an overhang of 3 on
    // each side.
    const roof =
      index % 2 ? `l14 -24H${x + width - 11}l14 24Z` : `l${width / 2 + 3} -38l${width / 2 + 3} 38Z`;
    row.push(
      shape(box(x + width - 24, top - 36, 10, 36), '#4A1E42') +
        solid(box(x, top, width, BANK - top), { base, light: '#D9705E' }, 5, [x < 540 ? 1 : -1, 0]) +
        shape(`M${x - 3} ${top}${roof}`, '#42193E') +
        windows.join(''),
    );
    x += width;
  }
  return row.join('');
}

const bridge = () =>
  shape(
    'M390 338Q545 318 700 338V372H676Q642 330 606 372H594Q545 316 496 372H484Q448 330 414 372H390Z',
    '#7C3154',
  );

function river(town: string): string {
  const throwDice = dice(4);
  const ripples = Array.from({ length: 70 }, (_, index) => {
    const [y, half] = [BANK + 6 + throwDice() * 170, 10 + throwDice() * 30];
    // Odd ripples form the sun's path, which widens towards the viewer: with throws from 0 to 1 it
    // reaches 34 to either side at y 378, and 119 at y 548.
    const x = index % 2 ? 545 + (throwDice() - 0.5) * (y - 310) : throwDice() * 1080;
    return oval(x, y, half, 1.6, index % 2 ? '#FFE0A0' : '#E88A72', 'opacity=".7"');
  });
  // Flipping by -0.6 and shifting by 1.6 times BANK leaves the waterline in place, since 595.2 -
  // 0.6 * 372 = 372. A change to one factor needs the other.
  return (
    shape(box(0, BANK, 1080, 200), '#A84A62') +
    oval(545, 440, 150, 60, '#FA9C62', sprayed('#FA9C62', 26, 1.3)) +
    group(moved(town, 0, BANK * 1.6, 0, 1, -0.6), `opacity=".45" ${blurred(3)}`) +
    ripples.join('')
  );
}

const embankment = () =>
  solid(box(-20, 566, 1120, 200), { base: '#43204A', light: '#7A3656' }, 30, [0, -1]) +
  solid(box(-20, 476, 1120, 94), { base: '#351A40', light: '#2A1230' }, 14, [0, -1]) +
  Array.from({ length: 9 }, (_, index) => rod(`M${index * 130 + 25} 484V568`, IRON, 2)).join('') +
  solid(box(-20, 462, 1120, 20), { base: '#6A2E54', light: '#F5986A' }, 5, [0, -1]) +
  oval(190, 622, 150, 26, '#C9705A', `opacity=".6" ${sprayed('#C9705A', 14, 1.3)}`) +
  oval(545, 634, 310, 9, '#1E0B22', `opacity=".7" ${blurred(6)}`);

const lantern = () =>
  stroke('0 0 22, 0 -60 13, 0 -370 8', IRON) +
  shape('M-22 10V-6H22V10ZM-13 -70H13V-60H-13Z', IRON) +
  glow(0, -402, 90, '#FFC46B', 0.8) +
  shape('M-16 -372L-26 -428H26L16 -372Z', '#FFE9B0', `stroke="${IRON}" stroke-width="4"`) +
  shape('M-34 -427L0 -456L34 -427ZM-3 -466H3V-450H-3Z', IRON);

/** A bicycle that faces right. The origin is midway between its hubs. */
function bicycle(colour: string, load = ''): string {
  // Each rod runs right through the hub, so 8 turns of 22.5 degrees give 16 spokes.
  const spokes = Array.from({ length: 8 }, (_, index) =>
    moved(rod('M-48 0H48', '#B8889A', 0.9), 0, 0, index * 22.5),
  ).join('');
  const wheel = `${spokes}<circle r="51" fill="none" stroke="#F3D9BE" stroke-width="7"/>`;
  return (
    moved(wheel, -88, 0) +
    moved(wheel, 88, 0) +
    rod('M-42 -84L-48 -104M60 -98L54 -126Q34 -134 22 -122', '#E8D2C0', 5) +
    rod('M-88 0L-42 -84L-14 4ZM-14 4L64 -74M-42 -84L60 -92M60 -98L76 -28L88 0', colour, 8) +
    oval(-14, 4, 12, 12, '#E8D2C0') +
    rod('M-14 4L0 26H12', '#B8889A', 4) +
    stroke('-66 -110 14, -48 -108 11, -28 -108 6', '#E0A03E') +
    load
  );
}

const basket = () =>
  [
    [76, -128],
    [92, -136],
    [108, -128],
    [84, -120],
    [102, -118],
  ]
    .map(
      ([x = 0, y = 0], index) =>
        oval(x, y, 10, 10, index % 2 ? '#FFB0B0' : '#FFF0DF') + oval(x, y, 3, 3, '#E0A03E'),
    )
    .join('') +
  solid('M66 -116H118L112 -80H72Z', { base: '#C98A4E', light: '#FFD08C', shade: '#7A4238' }, 5) +
  rod('M69 -104H115M71 -92H113', '#7A4238', 1.5);

/**
 * The string is tied by its numbers alone. It starts at the handlebar of the right bicycle, near
 * (648, 454), and ends at the balloon's knot, which the turn of 14 and the scale of 1.1 bring to
 * about (730, 207). If either moves, the string must follow.
 */
const balloon = () =>
  rod('M650 454C690 380 700 300 730 206', '#FFE9CF', 1.8) +
  moved(
    solid(
      'M0 -22C8 -46 46 -46 46 -14C46 10 18 28 0 44C-18 28 -46 10 -46 -14C-46 -46 -8 -46 0 -22Z',
      { base: '#F0304A', light: '#FFB08A', shade: '#A01438' },
      8,
      [-0.9, 0.1],
    ) + stroke('-34 -16 3, -29 -27 6, -19 -30 3', '#FFF0DF'),
    742,
    160,
    14,
    1.1,
  );
