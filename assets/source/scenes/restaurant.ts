import { blurred, group, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { bands, glow } from './stage';
import { candle, scribble, wineGlass } from './things';

const CANDLE: Point = [0, -1];

/** One dessert, two spoons, and rain enough outside to stay for it. */
export function restaurant(): string {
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
    within([pane], outside() + drops()) +
    stroke('540 24 9, 540 470 9', '#5A2030') +
    shape('M226 196H854V204H226Z', '#5A2030') +
    moved(scribble('#FFE3D0', 'opacity=".8"'), 690, 300, 8, 1.7) +
    curtain(-1) +
    curtain(1) +
    chair(150, 1) +
    chair(930, -1) +
    table() +
    moved(lampshade(), 84, -10)
  );
}

function wallpaper(): string {
  const motifs: string[] = [];
  for (let row = 0; row < 12; row += 1) {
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
  const throwDice = dice(17);
  const lights = Array.from({ length: 46 }, () => {
    const [x, y, size] = [220 + throwDice() * 640, 70 + throwDice() * 210, 5 + throwDice() * 15];
    const colour = ['#FFB35C', '#E8505A', '#FFD98A', '#7FA8B8', '#D9708A'][
      Math.floor(throwDice() * 5)
    ] as string;
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="${colour}" opacity="${0.25 + throwDice() * 0.45}" ${blurred(1.5)}/>`;
  });
  const house = (x: number, top: number, width: number, colour: string) =>
    shape(`M${x} ${top}H${x + width}V420H${x}Z`, colour);
  return (
    bands(
      [
        [0, '#1E1536'],
        [120, '#33204C'],
        [240, '#5A2E5C'],
      ],
      30,
    ) +
    house(216, 130, 120, '#2A1A42') +
    house(330, 180, 90, '#382250') +
    house(640, 160, 110, '#382250') +
    house(740, 110, 130, '#2A1A42') +
    lights.join('') +
    shape('M200 372H880V500H200Z', '#3A2450') +
    [
      [300, '#FFB35C'],
      [470, '#FFD98A'],
      [640, '#E8505A'],
      [800, '#FFB35C'],
    ]
      .map(([x = 0, colour = '']) =>
        shape(
          `M${Number(x) - 14} 376H${Number(x) + 14}L${Number(x) + 22} 480H${Number(x) - 22}Z`,
          String(colour),
          `opacity=".6" ${sprayed(String(colour), 9)}`,
        ),
      )
      .join('') +
    stroke('370 380 7, 370 300 5, 370 262 4', '#1A1030') +
    shape('M360 264L355 238H385L380 264Z', '#FFEDB8') +
    shape('M350 239L370 224L390 239Z', '#1A1030') +
    glow(370, 250, 80, '#FFC46B', 0.75)
  );
}

function drops(): string {
  const throwDice = dice(29);
  return Array.from({ length: 150 }, (_, index) => {
    const [x, y] = [226 + throwDice() * 628, 30 + throwDice() * 440];
    const run = index % 5 ? 3 + throwDice() * 5 : 20 + throwDice() * 50;
    return stroke(
      `${x} ${y} 1, ${x + 1} ${y + run * 0.7} 1.6, ${x} ${y + run} 3.4`,
      '#E8D8F0',
      `opacity="${0.25 + throwDice() * 0.4}"`,
    );
  }).join('');
}

function curtain(side: -1 | 1): string {
  const x = (distance: number) => 540 + side * distance;
  const cloth = `M${x(600)} -20H${x(300)}C${x(310)} 120 ${x(330)} 250 ${x(420)} 352C${x(400)} 460 ${x(392)} 600 ${x(410)} 740H${x(600)}Z`;
  const fold = (line: readonly Point[], width: number, colour: string) =>
    stroke(
      line.map(([distance, y], index) => `${x(distance)} ${y} ${index === 1 ? width : 3}`).join(', '),
      colour,
      sprayed(colour, 5),
    );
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

function chair(x: number, side: -1 | 1): string {
  const wood = { base: '#4A1C28', light: '#D9705A' };
  const back = `M${x - 58} 740C${x - 66} 640 ${x - 74} 560 ${x - 50} 510C${x - 30} 480 ${x + 30} 480 ${x + 50} 510C${x + 74} 560 ${x + 66} 640 ${x + 58} 740Z`;
  return (
    solid(back, wood, 8, [side * 0.9, -0.4]) +
    solid(
      `M${x - 40} 740C${x - 46} 640 ${x - 52} 570 ${x - 34} 528C${x - 20} 508 ${x + 20} 508 ${x + 34} 528C${x + 52} 570 ${x + 46} 640 ${x + 40} 740Z`,
      { base: '#8E2440', light: '#D9485A', shade: '#5A0C2A' },
      14,
      [side * 0.9, -0.5],
    ) +
    // A coat on one chair, a hat on the other: nobody is in a hurry.
    (side > 0
      ? solid(
          `M${x - 70} 520C${x - 40} 486 ${x + 40} 486 ${x + 66} 514L${x + 86} 740H${x - 84}Z`,
          { base: '#C98A4E', light: '#FFD08C', shade: '#7A4238' },
          16,
          [0.8, -0.5],
        ) +
        stroke(`${x - 8} 500 3, ${x} 600 5, ${x + 6} 740 3`, '#7A4238', sprayed('#7A4238', 3)) +
        stroke(`${x - 44} 516 14, ${x} 498 16, ${x + 44} 514 14`, '#E0A868')
      : solid(
          `M${x - 66} 500C${x - 30} 480 ${x + 20} 478 ${x + 60} 494C${x + 30} 510 ${x - 30} 514 ${x - 66} 500Z`,
          { base: '#2F4A5C', light: '#8FB0B4' },
          5,
          [-0.9, -0.4],
        ) +
        solid(
          `M${x - 34} 494C${x - 36} 462 ${x - 26} 448 ${x} 450C${x + 24} 446 ${x + 34} 462 ${x + 32} 490C${x + 10} 498 ${x - 14} 500 ${x - 34} 494Z`,
          { base: '#2F4A5C', light: '#8FB0B4', shade: '#1E3046' },
          7,
          [-0.9, -0.4],
        ) +
        stroke(`${x - 34} 488 8, ${x} 492 9, ${x + 32} 484 8`, '#D1323E'))
  );
}

function table(): string {
  const cloth =
    'M206 560C210 520 350 496 540 496C730 496 870 520 874 560C886 620 900 680 912 760H168C180 680 194 620 206 560Z';
  const folds = [250, 320, 400, 480, 560, 640, 716, 790, 846].map((x) =>
    stroke(
      `${x} ${606 + Math.abs(540 - x) * -0.08} 2, ${x + (x - 540) * 0.05} 680 14, ${x + (x - 540) * 0.1} 760 18`,
      '#A8647A',
      sprayed('#A8647A', 5),
    ),
  );
  return (
    solid(cloth, { base: '#E3B9AE', shade: '#9C5470' }, 26, [0, -0.6], folds.join('')) +
    `<ellipse cx="540" cy="558" rx="334" ry="60" fill="#F6D9C6"/>` +
    within(
      ['M206 558A334 60 0 1 1 874 558A334 60 0 1 1 206 558Z'],
      `<ellipse cx="540" cy="556" rx="210" ry="38" fill="#FFF0D8" ${sprayed('#FFF0D8', 20)}/>`,
    ) +
    [
      [372, 566],
      [700, 560],
      [492, 552],
    ]
      .map(
        ([x = 0, y = 0]) =>
          `<ellipse cx="${x}" cy="${y}" rx="44" ry="8" fill="#C98A88" opacity=".6" ${blurred(4)}/>`,
      )
      .join('') +
    moved(candle(74), 492, 546) +
    moved(wineGlass(0.62), 386, 562, 0, 1.05) +
    moved(wineGlass(0.2), 690, 556, 0, 1.05) +
    moved(rose(), 600, 540) +
    cake() +
    // Somebody's napkin, still in flight a moment ago.
    solid(
      'M772 566C790 546 818 556 836 544C842 560 826 572 838 584C812 592 786 588 772 566Z',
      { base: '#D1323E', light: '#FF9A72', shade: '#7D1238' },
      6,
      [-0.8, -0.6],
    ) +
    glow(492, 470, 150, '#FFB35C', 0.35)
  );
}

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
  return (
    `<ellipse cx="548" cy="594" rx="92" ry="17" fill="#FFF6E6"/><ellipse cx="548" cy="592" rx="70" ry="11" fill="#EBC9B4"/>` +
    solid(
      'M506 588L584 568L600 580V598L520 606L506 600Z',
      { base: '#7A2E34', shade: '#4A1226' },
      6,
      [0, -1],
    ) +
    shape('M506 588L584 568L600 580L522 594Z', '#F3C6B4') +
    stroke('508 596 3, 560 592 3, 600 588 3', '#F3C6B4') +
    solid(
      'M556 572C554 560 570 558 570 568C570 576 560 580 556 572Z',
      { base: '#D1323E', light: '#FFB07A' },
      3,
      CANDLE,
    ) +
    // Two spoons, one piece.
    stroke('462 574 2.4, 486 584 2.6, 502 590 9', '#C9A09C') +
    stroke('640 566 2.4, 622 578 2.6, 608 588 9', '#C9A09C')
  );
}

const lampshade = () =>
  stroke('540 -20 3, 540 40 3', '#2A0A1C') +
  solid(
    'M496 92C500 52 516 38 540 38C564 38 580 52 584 92Z',
    { base: '#C98A3E', light: '#FFE0A0', shade: '#7A3A30' },
    9,
    [0, 1],
  ) +
  `<ellipse cx="540" cy="92" rx="44" ry="7" fill="#FFF0C8"/>` +
  glow(540, 110, 110, '#FFC46B', 0.5);
