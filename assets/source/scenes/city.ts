import { blurred, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point, through } from '@/assets/source/vector';
import { bands, glow } from './stage';

/** Where the street ends for the eye. */
const END: Point = [540, 418];

/** A point on a wall of the street: `side` -1 is the left one, `depth` 1 the nearest, `height` above the eye. */
const wall = (side: -1 | 1, depth: number, height: number): Point => [
  END[0] + (side * 610) / depth,
  END[1] - height / depth,
];
const pane = (side: -1 | 1, near: number, far: number, low: number, high: number) =>
  `M${[wall(side, near, low), wall(side, near, high), wall(side, far, high), wall(side, far, low)].map((point) => point.join(' ')).join('L')}Z`;

/** Across the street, there is a cheaper way to call each other. */
export function city(): string {
  return (
    bands([
      [0, '#3A1D4C'],
      [80, '#6A2C5C'],
      [160, '#A8405E'],
      [240, '#E0665A'],
      [310, '#FA9C62'],
      [360, '#FFCE86'],
    ]) +
    glow(540, 380, 190, '#FFC070', 0.7) +
    distance() +
    street() +
    row(-1) +
    row(1) +
    washing() +
    glow(540, 400, 230, '#FF9A5A', 0.35) +
    call() +
    lamp()
  );
}

function distance(): string {
  const towers: [number, number, number, string][] = [
    [416, 96, 60, '#D9706A'],
    [470, 60, 44, '#C85F66'],
    [600, 84, 50, '#D9706A'],
    [636, 130, 40, '#C85F66'],
  ];
  return (
    towers
      .map(([x, height, width, colour]) => shape(`M${x} ${430 - height}H${x + width}V440H${x}Z`, colour))
      .join('') +
    solid(
      'M506 440V340H514C514 312 528 300 540 296V278H543V296C556 300 570 312 570 340H578V440Z',
      { base: '#B64E62', light: '#FFB07A' },
      5,
      [0.4, -0.8],
    )
  );
}

function street(): string {
  const throwDice = dice(4);
  const stones: string[] = [];
  for (let depth = 1.02, row = 0; depth < 9; depth *= 1.075, row += 1) {
    for (let across = -1 + (row % 2) * 0.05; across < 1; across += 0.1) {
      const x = END[0] + ((across + throwDice() * 0.02) * 600) / depth;
      const y = END[1] + 322 / depth;
      const wet = Math.abs(x - 540) < 30 + (y - 430) * 0.42 + throwDice() * 20;
      const strength = (wet ? 0.35 : 0.2) + throwDice() * 0.4;
      stones.push(
        `<ellipse cx="${x}" cy="${y}" rx="${25 / depth}" ry="${8 / depth}" fill="${wet ? '#FFC08A' : '#8A3E5E'}" opacity="${strength}"/>`,
      );
    }
  }
  return (
    shape('M400 430H680L1300 760H-220Z', '#51234A') +
    shape('M510 428H570L720 740H360Z', '#F08A62', `opacity=".8" ${sprayed('#F08A62', 24, 1.3)}`) +
    stones.join('') +
    shape('M380 420H700V446H380Z', '#FFB97A', `opacity=".6" ${blurred(9)}`)
  );
}

/** One side of the street, house by house. */
function row(side: -1 | 1): string {
  const throwDice = dice(side + 40);
  const houses = [
    { near: 3.1, far: 4.6, top: 560, base: '#A8485E', light: '#F5986A' },
    { near: 2.05, far: 3.1, top: 700, base: side < 0 ? '#7C3154' : '#8A3A55', light: '#E8685A' },
    { near: 0.9, far: 2.05, top: 900, base: side < 0 ? '#4C1F45' : '#5A2548', light: '#A8405E' },
  ];
  return houses
    .map(({ near, far, top, base, light }) => {
      const front = pane(side, near, far, -340, top);
      const windows: string[] = [];
      for (let depth = near * 1.06; depth * 1.13 < far; depth *= 1.245) {
        for (const low of [-190, 20, 230, 440, 650]) {
          if (low + 140 < top) {
            const lit = throwDice() < 0.42;
            const glass = pane(side, depth, depth * 1.13, low, low + 138);
            const [x, y] = wall(side, depth * 1.06, low + 138);
            windows.push(
              shape(pane(side, depth * 0.985, depth * 1.15, low - 14, low + 150), light, 'opacity=".5"') +
                within(
                  [glass],
                  shape(glass, lit ? '#FFB95C' : '#2E1434') +
                    shape(
                      `M${x - 200} ${y}H${x + 200}V${y + 60 / depth}H${x - 200}Z`,
                      lit ? '#FFE3A4' : '#7A3A62',
                      sprayed(lit ? '#FFE3A4' : '#7A3A62', 8),
                    ),
                ) +
                shape(pane(side, depth * 1.06, depth * 1.066, low, low + 138), base) +
                shape(pane(side, depth, depth * 1.13, low + 84, low + 90), base) +
                shape(pane(side, depth * 0.97, depth * 1.165, low - 20, low - 8), light),
            );
          }
        }
      }
      return (
        solid(front, { base, light }, 26 / near, [-side * 1, -0.2], windows.join('')) +
        shape(pane(side, near * 0.99, far, top - 26, top), light, 'opacity=".8"')
      );
    })
    .join('');
}

function washing(): string {
  const line = '330 262 1.4, 540 288 1.4, 752 258 1.4';
  const cloth = (x: number, y: number, width: number, height: number, colour: string) =>
    solid(
      `M${x} ${y}H${x + width}L${x + width + 3} ${y + height}C${x + width * 0.6} ${y + height - 5} ${x + width * 0.4} ${y + height + 4} ${x - 2} ${y + height}Z`,
      { base: colour, shade: '#6A2C5C' },
      6,
    );
  return (
    stroke(line, '#5A2548') +
    cloth(398, 272, 30, 40, '#E8D2C0') +
    cloth(436, 277, 22, 26, '#C93A48') +
    cloth(464, 280, 22, 26, '#C93A48') +
    cloth(610, 281, 36, 32, '#F2C27E') +
    cloth(654, 275, 26, 42, '#8FA6A0')
  );
}

/** Two tins and a thread. A sparrow listens in. */
function call(): string {
  const tin = (x: number, y: number, turn: number) =>
    moved(
      solid('M-13 -15H13V15H-13Z', { base: '#E8D2C0', light: '#FFF4E4', shade: '#9C6A72' }, 6, [0, -1]) +
        shape('M-13 -7H13V7H-13Z', '#D1322E') +
        shape('M-13 -15H-9V15H-13Z', '#9C6A72', 'opacity=".6"'),
      x,
      y,
      turn,
      1.1,
    );
  return (
    stroke('262 342 2, 540 366 1.6, 842 331 2', '#FFE9CF') +
    moved(
      solid(
        'M-14 2C-12 -12 4 -14 10 -8C14 -14 24 -14 26 -6L32 -3L26 -1C24 8 12 12 2 10L-22 14Z',
        { base: '#7A4A4C', light: '#F0A878', shade: '#4A2038' },
        4,
        [0.2, -1],
      ) +
        `<circle cx="21" cy="-7" r="1.8" fill="#1E0B1C"/>` +
        stroke('4 10 1.4, 4 16 1.2', '#4A2038') +
        stroke('9 10 1.4, 9 16 1.2', '#4A2038'),
      560,
      350,
    ) +
    moved(
      // One of them talks.
      solid(
        through('-66 110, -72 40, -50 4, -14 -6, 14 10, 26 44, 24 110'),
        { base: '#D9A13E', light: '#FFD98A', shade: '#9C5A3A' },
        10,
        [0.9, -0.4],
      ) +
        solid(
          through('-34 -14, -38 -52, -14 -76, 18 -70, 28 -44, 20 -20, 0 -8'),
          { base: '#E9A882', light: '#FFD9B0' },
          8,
          [0.9, -0.3],
        ) +
        solid(
          through('-46 14, -54 -40, -34 -84, 4 -94, 26 -76, 22 -62, 2 -64, -10 -44, -14 -10, -24 18'),
          { base: '#3A1530', light: '#A8405E' },
          8,
          [0.8, -0.5],
        ) +
        stroke('4 -42 1, 9 -45 2.4, 14 -42 1', '#3A1530') +
        stroke('12 -24 1, 17 -23 2.4, 21 -26 1', '#9C2A3C') +
        stroke('-20 34 24, 20 52 22, 36 4 17', '#E8B04C') +
        solid(
          through('30 6, 30 -12, 42 -20, 52 -10, 46 6'),
          { base: '#E9A882', light: '#FFD9B0' },
          4,
          [0.9, -0.3],
        ),
      196,
      362,
    ) +
    tin(252, 342, 8) +
    moved(
      // The other is all ears.
      solid(
        through('66 110, 72 36, 52 0, 16 -8, -14 8, -24 44, -24 110'),
        { base: '#2F5560', light: '#7FB0A6', shade: '#1E3046' },
        10,
        [-0.9, -0.4],
      ) +
        solid(
          through('30 -12, 36 -50, 14 -78, -16 -72, -27 -44, -20 -18, 0 -8'),
          { base: '#C98262', light: '#FFC59A' },
          8,
          [-0.9, -0.3],
        ) +
        solid(
          through('38 -26, 44 -62, 24 -94, -12 -94, -30 -78, -20 -68, 4 -70, 16 -54, 22 -26'),
          { base: '#5A2A2A', light: '#E8685A' },
          7,
          [-0.8, -0.5],
        ) +
        stroke('-17 -46 1, -12 -43 2.4, -7 -46 1', '#3A1530') +
        stroke('-18 -26 1, -12 -22 2.4, -5 -25 1', '#7A2436') +
        stroke('24 34 24, 0 66 22, -10 8 17', '#3A6A70') +
        solid(
          through('-18 6, -20 -12, -8 -22, 6 -14, 4 6'),
          { base: '#C98262', light: '#FFC59A' },
          4,
          [-0.9, -0.3],
        ),
      884,
      350,
    ) +
    tin(856, 330, -6) +
    balcony(58, 288, 452, -1) +
    balcony(792, 1022, 440, 1) +
    pot(106, 452) +
    pot(978, 440)
  );
}

function balcony(from: number, to: number, y: number, side: -1 | 1): string {
  const stone = { base: '#843553', light: '#F5986A', shade: '#4A1E42' };
  const light: Point = [-side * 0.9, -0.5];
  const middle = (from + to) / 2;
  const inset = (x: number) => `M${x - 28} ${y + 26}H${x + 28}V${y + 66}H${x - 28}Z`;
  return (
    solid(
      `M${from + 30} ${y + 88}H${to - 30}L${middle - side * 60} ${y + 128}H${middle + side * 90}Z`,
      { base: '#5A2548', light: '#A8405E' },
      8,
      light,
    ) +
    solid(`M${from + 10} ${y + 8}H${to - 10}V${y + 84}H${from + 10}Z`, stone, 14, light) +
    [middle - 68, middle, middle + 68]
      .map((x) => solid(inset(x), { base: '#6A2A4C', light: '#4A1E42' }, 5, [-0.5, -0.8]))
      .join('') +
    solid(`M${from} ${y - 4}H${to}V${y + 12}H${from}Z`, stone, 7, [light[0], -0.9]) +
    solid(`M${from} ${y + 80}H${to}V${y + 94}H${from}Z`, stone, 7, [light[0], -0.9])
  );
}

function pot(x: number, y: number): string {
  const throwDice = dice(x);
  return moved(
    Array.from({ length: 26 }, () => {
      const [dx, dy] = [throwDice() * 52 - 26, -18 - throwDice() * 34];
      return moved(
        shape('M-8 0C-4 -6 4 -6 9 0C4 5 -4 5 -8 0Z', throwDice() < 0.4 ? '#E8505A' : '#4E6A4E'),
        dx,
        dy,
        throwDice() * 180,
      );
    }).join('') + solid('M-20 -22H20L15 6H-15Z', { base: '#B8584A', light: '#F5986A', shade: '#7A3040' }, 6),
    x,
    y,
  );
}

const lamp = () =>
  stroke('438 560 5, 438 452 4, 438 440 4', '#3A1838') +
  shape('M428 442L431 420H445L448 442Z', '#FFE3A4') +
  shape('M426 422H450L438 410ZM428 440H448V444H428Z', '#3A1838') +
  glow(438, 430, 44, '#FFC46B', 0.8) +
  shape('M420 560H456V566H420Z', '#3A1838', blurred(1));
