import { blurred, drawing, group, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { brush, dice, type Point, through } from '@/assets/source/vector';
import { glow } from './stage';

/** The colour round the pictures of the wish cards: they are shown whole, and should have no edge. */
const DARK = '#21161D';

const canvas = (content: string) =>
  drawing(
    [0, 0, 1000, 900],
    shape('M0 0H1000V900H0Z', DARK) +
      content +
      shape(
        'M-300 -300H1300V1200H-300ZM500 44C820 44 948 180 948 450C948 720 820 856 500 856C180 856 52 720 52 450C52 180 180 44 500 44Z',
        DARK,
        `fill-rule="evenodd" ${blurred(34)}`,
      ) +
      shape('M-40 -40H1040V940H-40ZM12 12V888H988V12Z', DARK, blurred(6)),
  );

/** Hills under the moon. Then one sees the hand. */
export function dunes(): string {
  const above: Point = [-0.3, -1];
  const ridge = (line: string) => `${through(line, false)}L1100 1000L-100 1000Z`;
  const soft = (line: string, colour: string, spray: number) => stroke(line, colour, sprayed(colour, spray));
  return canvas(
    shape('M0 0H1000V900H0Z', '#2E1226') +
      shape('M-100 230H1100V1000H-100Z', '#5E1838', sprayed('#5E1838', 70, 1.4)) +
      glow(430, 250, 220, '#E0505A', 0.4) +
      solid(
        'M344 246A92 92 0 1 1 528 246A92 92 0 1 1 344 246Z',
        { base: '#F7B48A', light: '#FFE6C4', shade: '#D9605A' },
        26,
        [-0.6, -0.8],
      ) +
      solid(
        ridge('-100 420, 60 396, 240 404, 420 430, 620 400, 800 330, 960 350, 1100 400'),
        { base: '#4A1232', light: '#A8304A' },
        26,
        above,
      ) +
      solid(
        ridge(
          '-100 470, 20 380, 130 326, 236 334, 330 400, 430 462, 520 462, 610 392, 700 312, 800 290, 900 338, 1000 430, 1100 540',
        ),
        { base: '#B02C40', light: '#FF9E70', shade: '#6A1030' },
        42,
        above,
        soft('60 560 4, 240 590 16, 420 640 22, 600 610 16, 720 540 3', '#7A1634', 15) +
          soft('640 470 3, 720 440 16, 800 450 3', '#D9484E', 14) +
          soft('90 420 3, 180 400 24, 270 450 3', '#D9484E', 16),
      ) +
      fingers() +
      sheet() +
      embers(),
  );
}

function fingers(): string {
  const lines = [
    '604 420 34, 606 470 38, 598 512 35, 590 540 28',
    '562 440 40, 564 500 44, 552 556 40, 540 592 32',
    '516 448 42, 512 514 46, 496 574 42, 482 612 34',
    '470 446 42, 458 504 46, 438 558 42, 422 594 34',
  ];
  const skin = { base: '#8E2F44', light: '#FFB48A', shade: '#4A0E28' };
  return (
    group(
      lines.map((line) => stroke(line, '#4A0620')).join(''),
      `transform="translate(16 20)" opacity=".6" ${blurred(9)}`,
    ) +
    lines
      .map((line) => {
        const [x = 0, y = 0] = (line.split(', ').pop() ?? '').split(' ').map(Number);
        return (
          solid(brush(line), skin, 12, [-0.7, -0.6]) +
          moved(
            shape('M-9 -8C-7 -14 7 -14 9 -8C10 2 6 9 0 9C-6 9 -10 2 -9 -8Z', '#E8806A', 'opacity=".45"'),
            x,
            y,
            16,
          )
        );
      })
      .join('')
  );
}

/** Silk, pushed aside. */
function sheet(): string {
  const d = `${through('-100 690, 40 650, 150 680, 260 740, 380 716, 500 690, 620 720, 740 700, 850 620, 960 596, 1100 640', false)}L1100 1000L-100 1000Z`;
  const fold = (line: string) =>
    stroke(line, '#34081E', sprayed('#34081E', 12)) +
    stroke(line, '#C93E50', `transform="translate(-20 -22)" opacity=".9" ${sprayed('#C93E50', 9)}`);
  return (
    shape(d, '#2A0618', `transform="translate(0 -12)" opacity=".5" ${blurred(14)}`) +
    solid(
      d,
      { base: '#7A1838', light: '#FF8A6A', shade: '#34081E' },
      18,
      [-0.2, -1],
      fold('270 744 2, 420 800 22, 620 812 26, 860 900 20') +
        fold('860 640 2, 740 760 22, 600 790 16, 480 840 4') +
        fold('60 700 2, 160 800 24, 320 880 20'),
    )
  );
}

function embers(): string {
  const throwDice = dice(23);
  return Array.from({ length: 46 }, () => {
    const [x, y, size] = [120 + throwDice() * 760, 90 + throwDice() * 230, 0.8 + throwDice() ** 2 * 3.4];
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="#FFC98A" opacity="${0.25 + throwDice() * 0.6}" ${size > 2.4 ? blurred(1) : ''}/>`;
  }).join('');
}

/** Two faces, and the spark for which there is still just room between them. */
export function almost(): string {
  // Turned to the right, the lips at the origin.
  const front =
    'C-14 -236 6 -196 2 -160C0 -140 -8 -130 -6 -118C0 -98 22 -76 34 -56C38 -48 32 -42 18 -40C8 -38 4 -34 6 -28C10 -20 16 -16 14 -8C12 -2 4 0 0 2C8 4 14 10 11 20C8 30 -6 30 -8 38C-10 48 2 56 0 74C-4 98 -36 108 -66 104C-92 102 -108 116 -112 150';
  const long = `M-60 -252${front}C-116 220 -96 300 -60 420L-300 420L-260 -160Z`;
  const short = `M-60 -252${front}C-116 190 -104 224 -60 250C20 290 60 340 80 460L-520 460C-500 330 -440 270 -330 236C-282 214 -262 150 -262 60L-280 -140Z`;
  const face = (head: string, base: string, light: string, shade: string, lips: string) =>
    solid(head, { base, light, shade }, 24, [1, -0.1]) +
    // An eye that is closed already, and a mouth that isn't quite.
    stroke('-62 -122 1.5, -42 -108 5, -18 -112 2', '#2A0818') +
    stroke('-60 -118 1.5, -66 -106 2, -70 -100 1', '#2A0818') +
    stroke('-72 -164 2, -44 -178 8, -12 -168 2', '#2A0818', 'opacity=".85"') +
    shape(
      'M5 -28C10 -20 16 -16 14 -8C12 -2 4 0 0 2C-12 0 -22 -2 -30 4C-22 -8 -8 -24 5 -28ZM0 2C8 4 14 10 11 20C6 28 -10 22 -30 4C-22 4 -10 2 0 2Z',
      lips,
    );
  return canvas(
    shape('M0 0H1000V900H0Z', '#3A1028') +
      shape('M300 -50H700V950H300Z', '#8A1E3A', sprayed('#8A1E3A', 80, 1.4)) +
      glow(500, 440, 230, '#FF7A4E', 0.75) +
      moved(face(short, '#6E1A3C', '#FF9A6A', '#3A0A24', '#A82A40') + crop(), 462, 470, -9, 1.12) +
      moved(face(long, '#A83A3E', '#FFC48A', '#5A122C', '#D1323E') + mane(), 540, 452, 5, -1.12, 1.12) +
      spark(),
  );
}

/** Short hair, an ear, and the shadow of the jaw. */
function crop(): string {
  const throwDice = dice(9);
  const cap =
    'M-34 -236C-60 -300 -160 -322 -232 -280C-304 -236 -312 -130 -284 -40C-276 0 -268 30 -262 64C-240 50 -216 20 -206 -20C-196 -60 -190 -90 -172 -104C-150 -110 -140 -130 -142 -156C-120 -176 -70 -196 -34 -236Z';
  const locks = Array.from({ length: 90 }, () => {
    const angle = -0.3 - throwDice() * 2.9;
    const [x, y] = [
      -165 + Math.cos(angle) * (60 + throwDice() * 70),
      -130 + Math.sin(angle) * (70 + throwDice() * 90),
    ];
    return stroke(
      `${x} ${y} 2, ${x - 26} ${y + 10} 11, ${x - 46} ${y + 44} 2`,
      ['#2A0A1E', '#3E1230', '#5A1C3C'][Math.floor(throwDice() * 3)] as string,
    );
  });
  return (
    stroke('-170 60 4, -130 96 14, -80 108 3', '#3A0A24', `opacity=".7" ${sprayed('#3A0A24', 8)}`) +
    solid(
      'M-170 -96C-150 -116 -124 -104 -128 -74C-130 -48 -146 -24 -160 -30C-172 -40 -176 -76 -170 -96Z',
      { base: '#7A2240', light: '#E0605A' },
      6,
      [1, -0.2],
    ) +
    stroke('-158 -84 1.5, -144 -86 4, -146 -60 4, -156 -44 1.5', '#3A0A24') +
    solid(cap, { base: '#33102A', light: '#C9485A' }, 9, [0.9, -0.5]) +
    within([cap], locks.join(''))
  );
}

/** Long hair, in strands that catch the light where they turn towards it. */
function mane(): string {
  const throwDice = dice(3);
  const colours = ['#5A1A24', '#7A2A2A', '#9A4234', '#4A1220', '#6A2026'];
  return Array.from({ length: 74 }, (_, index) => {
    const t = index / 73;
    const spread = throwDice() * 24;
    const [x, y] = [-46 - t * 120, -262 + t * 30 - throwDice() * 14];
    return stroke(
      [
        `${x + 30} ${y + 26} 2`,
        `${x - 60 - t * 30} ${y - 24 + t * 60} ${15 + throwDice() * 9}`,
        `${x - 150 - spread} ${y + 120 + t * 80} ${18 + throwDice() * 10}`,
        `${x - 120 - t * 60} ${y + 290 + spread} ${14 + throwDice() * 9}`,
        `${x - 190 - t * 80} ${y + 470 + spread} ${9 + throwDice() * 6}`,
        `${x - 150 - t * 130} ${y + 660} 2`,
      ].join(', '),
      colours[Math.floor(throwDice() * colours.length)] as string,
    );
  }).join('');
}

const spark = () =>
  group(
    glow(0, 0, 70, '#FFC46B', 0.9) +
      shape('M0 -44C3 -12 12 -3 40 0C12 3 3 12 0 44C-3 12 -12 3 -40 0C-12 -3 -3 -12 0 -44Z', '#FFE3A4') +
      shape('M0 -24C2 -7 7 -2 22 0C7 2 2 7 0 24C-2 7 -7 2 -22 0C-7 -2 -2 -7 0 -24Z', '#FFFDF0'),
    'transform="translate(501 462) rotate(8) scale(.62)"',
  );
