import { blurred, group, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { brush, dice, type Point } from '@/assets/source/vector';
import { glow } from './stage';

/** The fire stands behind everything and lights it from there. */
const FIRE: Point = [0, -1];

/** Two read one book by the fire. Each wears a sock of the other's. */
export function book(): string {
  return (
    shape('M0 0H1080V720H0Z', '#3E1630') +
    panelling() +
    fireplace() +
    shape('M-20 352H1100V760H-20Z', '#5A2238') +
    shape('M240 352H840L1000 470H80Z', '#E8683E', `opacity=".55" ${sprayed('#E8683E', 26, 1.3)}`) +
    moved(cat(), 846, 372) +
    logs() +
    [
      [372, '#C92F3E', '#FF9A6A', -9],
      [460, '#3F6E74', '#FFB98A', 5],
      [602, '#C92F3E', '#FF9A6A', -6],
      [692, '#3F6E74', '#FFB98A', 9],
    ]
      .map(([x, colour, light, turn]) =>
        moved(sock(String(colour), String(light)), Number(x), 404, Number(turn)),
      )
      .join('') +
    blanket() +
    openBook() +
    glow(540, 250, 300, '#FF8A3E', 0.2)
  );
}

function panelling(): string {
  return [20, 130, 860, 970]
    .map((x) =>
      solid(`M${x} 40H${x + 92}V330H${x}Z`, { base: '#4A1C38', light: '#2A0E22', shade: '#7A3048' }, 7),
    )
    .join('');
}

function fireplace(): string {
  const throwDice = dice(12);
  const bricks: string[] = [];
  for (let row = 0; row < 13; row += 1) {
    for (let x = 252 - (row % 2) * 30; x < 830; x += 60) {
      const colour = ['#7E3340', '#8E3C44', '#6E2A3A', '#9A4648'][Math.floor(throwDice() * 4)] as string;
      bricks.push(shape(`M${x} ${78 + row * 22}H${x + 57}V${97 + row * 22}H${x}Z`, colour));
    }
  }
  const mouth = 'M350 356V220C350 130 450 112 540 112C630 112 730 130 730 220V356Z';
  return (
    within(['M252 70H828V356H252Z'], shape('M252 70H828V356H252Z', '#4A1A2C') + bricks.join('')) +
    solid(
      'M334 356V220C334 110 446 94 540 94C634 94 746 110 746 220V356Z',
      { base: '#C9705A', light: '#FFC090', shade: '#7A3040' },
      8,
      [0, 1],
    ) +
    solid(mouth, { base: '#220A18', light: '#7A2430' }, 22, [0, 1]) +
    within([mouth], fire()) +
    solid('M222 50H858V76H222Z', { base: '#8A4444', light: '#E89A74', shade: '#4A1E2E' }, 8, [0, 1]) +
    mantel() +
    glow(540, 300, 170, '#FF8A3E', 0.45)
  );
}

function fire(): string {
  const tongue = (x: number, width: number, height: number, lean: number, colour: string) => {
    const w = width / 2;
    return shape(
      `M${x - w} 350C${x - w * 1.5} ${350 - height * 0.34} ${x - w * 0.1 + lean * 0.1} ${350 - height * 0.5} ${x + lean} ${350 - height}C${x + lean + w * 0.2} ${350 - height * 0.7} ${x + w * 1.7} ${350 - height * 0.44} ${x + w} 350Z`,
      colour,
    );
  };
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

function sparks(): string {
  const throwDice = dice(19);
  return Array.from(
    { length: 26 },
    () =>
      `<circle cx="${420 + throwDice() * 240}" cy="${130 + throwDice() * 160}" r="${0.8 + throwDice() * 1.8}" fill="#FFD98A"/>`,
  ).join('');
}

const logs = () =>
  stroke('428 350 26, 540 342 28, 648 352 26', '#3A1420') +
  stroke('448 340 10, 540 332 10, 632 342 8', '#F2683A', sprayed('#F2683A', 3)) +
  stroke('470 358 20, 560 352 22, 626 362 18', '#4A1C26');

const mantel = () =>
  // A clock that nobody minds, a photograph, a candle, a small heart of glass.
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

/** Standing on its heel, the toes to the fire. */
function sock(colour: string, light: string): string {
  const d = 'M-36 96C-44 40 -42 -6 -30 -38C-20 -62 18 -64 30 -40C44 -8 44 40 38 96Z';
  const rib = (y: number) =>
    stroke(`-44 ${y + 6} 3, 0 ${y - 4} 4, 44 ${y + 6} 3`, '#2A0E22', 'opacity=".28"');
  return solid(
    d,
    { base: colour, light, shade: '#3A1430' },
    13,
    FIRE,
    [-30, -16, -2, 12, 26].map(rib).join('') +
      shape('M-50 4C-20 -8 20 -8 50 4V16C20 4 -20 4 -50 16Z', '#FFE3C4', 'opacity=".85"'),
  );
}

function blanket(): string {
  const d =
    'M150 470C190 430 300 418 372 428C420 420 452 422 470 430C520 452 560 452 598 432C640 420 690 420 716 430C800 420 900 440 940 478C980 560 1010 660 1020 760H70C84 650 110 550 150 470Z';
  const threads: string[] = [];
  for (let index = -7; index <= 7; index += 1) {
    const wide = index % 2 ? 10 : 30;
    const x = (y: number) => 540 + index * (50 + (y - 430) * 0.14);
    threads.push(
      stroke(
        `${x(420)} 420 ${wide * 0.8}, ${x(560)} 560 ${wide}, ${x(760)} 760 ${wide * 1.3}`,
        index % 2 ? '#F2C27E' : '#7A1A38',
        `opacity="${index % 2 ? 0.4 : 0.5}"`,
      ),
    );
  }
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
  const valley = (line: string) => stroke(line, '#4A0E2A', `opacity=".8" ${sprayed('#4A0E2A', 12)}`);
  return (
    shape(d, '#2A0A1C', `transform="translate(0 -8)" opacity=".5" ${blurred(8)}`) +
    solid(
      d,
      { base: '#B9384A', light: '#FFA070', shade: '#5A1230' },
      15,
      FIRE,
      threads.join('') +
        valley('536 446 12, 540 560 34, 540 700 50') +
        valley('414 432 6, 400 520 16, 380 620 20') +
        valley('650 434 6, 668 520 16, 690 620 20'),
    )
  );
}

function openBook(): string {
  const left = 'M540 508C470 480 372 482 286 504L244 676C344 650 462 656 540 692Z';
  const right = 'M540 508C610 480 708 482 794 504L836 676C736 650 618 656 540 692Z';
  const paper = { base: '#FBE7CE', light: '#FFC890', shade: '#D9A88E' };
  const text = (side: -1 | 1) =>
    Array.from({ length: 9 }, (_, row) => {
      const y = 526 + row * 15.5;
      const grow = 1 + row * 0.018;
      const x = (distance: number) => 540 + side * distance * grow;
      const end = row === 8 ? 150 : 214 - (row % 3) * 8;
      return stroke(
        `${x(38)} ${y + 1} 2.6, ${x(end * 0.55)} ${y - 12} 2.8, ${x(end)} ${y - 10 + row * 0.4} 2.4`,
        '#8E5A62',
        'opacity=".75"',
      );
    }).join('');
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
    // The pages ahead are clipped together: nobody reads on alone.
    stroke('806 560 3, 842 566 3, 846 580 3, 812 576 3, 810 566 3, 836 570 3', '#D1322E') +
    hand(-1, '#E9AE88', '#FFD0A0', '#E0A03E', '#FFE0A0') +
    hand(1, '#A8644A', '#F2A67A', '#3F6E74', '#A8D0C0')
  );
}

/** A thumb on the page and a sleeve, for the left edge of the book; `side` 1 mirrors it to the right. */
function hand(side: -1 | 1, skin: string, light: string, sleeve: string, cuff: string): string {
  return group(
    solid(
      brush('-352 752 92, -312 700 52, -270 654 29, -236 638 23'),
      { base: skin, light, shade: '#7A3A40' },
      5,
      FIRE,
    ) +
      stroke('-242 635 10, -231 634 8', light) +
      solid(
        'M-480 760C-460 700 -420 664 -376 662C-346 676 -320 706 -310 760Z',
        { base: sleeve, light: cuff, shade: '#3A1430' },
        9,
        FIRE,
        [0, 1, 2, 3]
          .map((rib) =>
            stroke(
              `${-364 + rib * 10} ${672 + rib * 13} 2, ${-386 + rib * 8} ${706 + rib * 12} 3, ${-394 + rib * 6} 760 3`,
              '#3A1430',
              'opacity=".35"',
            ),
          )
          .join(''),
      ),
    `transform="translate(540 0) scale(${-side} 1)"`,
  );
}

const cat = () =>
  shape('M-90 26C-30 40 70 38 108 22Z', '#2A0A1C', `opacity=".5" ${blurred(6)}`) +
  solid(
    'M-84 20C-96 -24 -40 -62 20 -56C78 -52 112 -18 100 18C60 34 -50 34 -84 20Z',
    { base: '#5A3A52', light: '#FF9A5E', shade: '#2E1630' },
    12,
    [-0.9, -0.7],
  ) +
  [-8, 20, 48]
    .map((x) => stroke(`${x} -54 2, ${x + 8} -36 7, ${x + 4} -18 2`, '#2E1630', 'opacity=".7"'))
    .join('') +
  stroke('92 8 16, 40 30 17, -20 30 15, -50 22 9', '#4A2C46') +
  solid(
    'M-104 6C-112 -14 -104 -30 -96 -36L-98 -56L-78 -42C-70 -44 -62 -42 -56 -38L-40 -50L-40 -28C-32 -14 -38 8 -52 16C-70 24 -92 22 -104 6Z',
    { base: '#6A4660', light: '#FF9A5E', shade: '#3A2040' },
    8,
    [-0.9, -0.6],
  ) +
  stroke('-94 -12 1, -87 -8 2.6, -80 -12 1', '#1E0B1C') +
  stroke('-62 -12 1, -55 -8 2.6, -48 -12 1', '#1E0B1C') +
  shape('M-75 -3H-67L-71 2Z', '#F2A08A');
