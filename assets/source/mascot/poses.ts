import { blurred, moved, shape, sprayed, stroke, within } from '@/assets/source/paint';
import { brush, through } from '@/assets/source/vector';
import { outline, RED, type Skin } from './body';
import { mascot, type Pose } from './mascot';

/** A rose between the teeth, thorns and all. */
function rose(): string {
  const leaf = 'M-40 6C-58 -18 -82 -18 -94 -6C-82 6 -60 14 -40 6Z';
  const petal = (d: string, fill: string, shade: string) =>
    shape(d, '#8F2440', `transform="translate(1 3)" opacity=".45" ${blurred(2)}`) +
    within([d], shape(d, fill) + shape(d, shade, `transform="translate(9 15)" ${sprayed(shade, 4)}`));
  return (
    stroke('-74 13 5, -30 4 7, 20 -7 7, 64 -20 7', '#5C7A46') +
    shape('M-10 0L-5 -13L1 -2ZM-32 6L-31 18L-23 4Z', '#5C7A46') +
    within([leaf], shape(leaf, '#86A468') + shape('M-94 -4C-76 -2 -60 2 -40 6L-60 30H-100Z', '#4C6640')) +
    shape(
      'M58 -10C50 -2 46 8 48 16C58 12 68 6 74 -2ZM66 -34C50 -32 42 -26 38 -18C50 -12 64 -14 72 -20Z',
      '#6B8A52',
    ) +
    moved(
      petal(through('-30 -6, -34 -26, -18 -42, 4 -46, 28 -38, 36 -18, 26 4, 0 12'), '#FBC3B2', '#E37C7F') +
        petal(through('-16 -12, -18 -28, 0 -36, 18 -30, 20 -12, 4 0'), '#F4A096', '#C84E62') +
        stroke('-8 -18 2, -6 -27 4, 4 -28 4, 8 -20 4, 1 -15 2', '#A92F4C') +
        petal('M-36 -16C-26 -18 -6 -10 6 14C8 26 -8 32 -22 24C-38 14 -42 -6 -36 -16Z', '#FFE3D3', '#F0A097') +
        petal('M38 -20C28 -20 8 -8 -2 18C2 32 22 30 34 18C46 6 46 -12 38 -20Z', '#FFD7C5', '#E8878A'),
      84,
      -28,
      24,
    )
  );
}

export const hand = () =>
  mascot({
    turn: 3,
    face: {
      left: { look: [0.6, -0.1], lid: [0.2, 0.12] },
      right: { look: [0.6, -0.15], lid: [0.14, 0.08] },
      brows: { left: [12, -2], right: [-4, -16] },
      mouth: 'glad',
    },
    behind: [
      {
        line: '100 66 34, 146 78 28, 166 44 24',
        hand: 'open',
        turn: -62,
      },
      {
        line: '-90 50 34, -142 78 28, -108 112 24',
        hand: 'rest',
        turn: -14,
      },
    ],
  });

export const flirt = () =>
  mascot({
    turn: -7,
    cord: '6 -66 15, 4 -98 13, 16 -128 12, 42 -134 11, 52 -116 10, 40 -104 9',
    spark: 0.8,
    face: {
      left: { look: [0.7, 0], lid: [0.46, 0.4], under: 0.2 },
      right: { shut: 1 },
      brows: { left: [-8, -18], right: [18, 6] },
      mouth: 'biting',
    },
    held: moved(rose(), 4, 66, -4),
    behind: [
      {
        line: '-104 40 34, -166 66 28, -128 104 24',
        hand: 'rest',
        turn: -10,
      },
    ],
    front: [
      {
        line: '92 60 34, 122 106 28, 78 120 24',
        hand: 'rest',
        turn: -150,
      },
    ],
  });

export const hug = () =>
  mascot({
    turn: 6,
    spark: 0.8,
    build: { puff: 4 },
    face: {
      left: { shut: -1 },
      right: { shut: -1 },
      brows: { left: [8, 2], right: [-10, -12] },
      mouth: 'content',
    },
    front: [
      {
        line: '106 50 36, 82 104 31, 0 114 28, -70 78 25',
        hand: 'rest',
        turn: -142,
      },
      {
        line: '-106 50 36, -84 102 31, 0 112 28, 72 74 25',
        hand: 'rest',
        turn: -38,
        flip: true,
      },
    ],
  });

export const welcome = () =>
  mascot({
    turn: -4,
    spark: 1.2,
    build: { left: 4, right: 8, tip: [-12, 138] },
    face: {
      left: { look: [0.15, -0.3], lid: [0.02, 0], under: 0.2, pupil: 1.08 },
      right: { look: [0.05, -0.3], lid: [0.02, 0], under: 0.2, pupil: 1.08 },
      brows: { left: [-10, -14], right: [-14, -20] },
      mouth: 'laugh',
    },
    behind: [
      {
        line: '-100 50 38, -152 60 32, -190 20 26',
        hand: 'open',
        turn: 222,
        flip: true,
        size: 1.15,
      },
      {
        line: '100 50 38, 156 50 32, 186 -8 26',
        hand: 'open',
        turn: -52,
        size: 1.15,
      },
    ],
  });

/** Brows of a quarrel, arms of a peace: the first thing that anybody sees of it. */
export const heartHug = () =>
  moved(
    mascot({
      face: {
        left: { look: [0.1, -0.3], lid: [0.1, 0.1], pupil: 1.16 },
        right: { look: [-0.1, -0.3], lid: [0.1, 0.1], pupil: 1.16 },
        brows: { left: [11, 0], right: [5, -7] },
        mouth: 'grudging',
      },
      // In the armpit no light may stray: it would turn with the arm.
      held: within([outline()], stroke('150 0 2, 138 24 14, 112 56 16, 84 84 2', RED.deep, blurred(2))),
      behind: [
        { line: '-106 41 36, -150 34 30, -180 18 26', turn: 188, flip: true, size: 1.05 },
        { line: '106 41 36, 150 34 30, 180 18 26', turn: -8, size: 1.05 },
      ],
    }),
    256,
    266,
    0,
    0.92,
  );

/**
 * The outlines along which `heartHug` is cut, so that the arms can turn about their shoulders under the body.
 * They touch the arms closely only where these meet the body.
 */
export function heartHugPieces() {
  const arm = (x: (distance: number) => number, sweep: 0 | 1) =>
    [
      `M${x(242)} 232H${x(158)}L${x(148)} 279L${x(98)} 286A18 18 0 0 ${sweep} ${x(98)} 322`,
      `L${x(144)} 312L${x(160)} 326H${x(242)}Z`,
    ].join('');
  const body = outline().replace(
    /(-?[\d.]+) (-?[\d.]+)/g,
    (_, x, y) => `${(256 + x * 0.92).toFixed(1)} ${(266 + y * 0.92).toFixed(1)}`,
  );
  return {
    body: `${body}M236 96H356V168L300 210H250Z`,
    left: arm((distance) => 256 - distance, 1),
    right: arm((distance) => 256 + distance, 0),
  };
}

/** Peeking over an edge, its chin laid on it. The frames differ in nothing but the eyes and the mouth. */
export function peek(frame: 'whole' | 'shut' | 'smile'): string {
  const eyes =
    frame === 'shut' ? ({ shut: -1 } as const) : { look: [0.3, 0.35] as const, lid: [0.22, 0.16] as const };
  const finger = (x: number, y: number) => {
    const line = brush(`${x} ${y - 2} 17, ${x + 1} ${y + 14} 19, ${x + 1} ${y + 24} 17`);
    return (
      stroke(`${x} ${y - 2} 22, ${x + 1} ${y + 14} 24, ${x + 1} ${y + 24} 22`, RED.deep) +
      within(
        [line],
        shape(line, RED.base) +
          stroke(`${x + 8} ${y} 8, ${x + 9} ${y + 28} 10`, RED.shade, sprayed(RED.shade, 3)) +
          stroke(`${x - 4} ${y - 4} 6, ${x - 4} ${y + 12} 6`, RED.light, sprayed(RED.light, 2)),
      )
    );
  };
  const fingers = (x: number) => finger(x - 19, 88) + finger(x + 19, 88) + finger(x, 86);
  return moved(
    within(
      ['M-400 -400H400V101H-400Z'],
      mascot({
        build: { drop: 1.7 },
        face: {
          left: eyes,
          right: eyes,
          brows: { left: [12, -2], right: [2, -14] },
          mouth: frame === 'smile' ? 'glad' : 'grudging',
        },
      }),
    ) +
      fingers(-85) +
      fingers(85),
    51,
    48.9,
    0,
    0.232,
  );
}

const FROST: Skin = {
  base: '#9A3B68',
  light: '#B9769F',
  glow: '#DCE9FA',
  shade: '#64224F',
  deep: '#3A133B',
  rim: '#BFE6FF',
  blush: '#C95F8E',
};

/** What a night alone leaves on a heart. */
function snow(): string {
  const cap = (d: string) =>
    shape(d, '#3A133B', `transform="translate(2 7)" opacity=".4" ${blurred(3)}`) +
    within(
      [d],
      shape(d, '#F1F7FF') +
        stroke(
          '-170 -58 16, -128 -84 14, -84 -84 15, -40 -78 14, -4 -60 10',
          '#A6BCE2',
          sprayed('#A6BCE2', 4),
        ) +
        stroke('20 -66 10, 58 -82 14, 104 -78 15, 150 -44 14', '#A6BCE2', sprayed('#A6BCE2', 4)),
    );
  return (
    cap(
      'M-161 -58C-158 -104 -120 -129 -78 -127C-40 -125 -12 -108 0 -82C-6 -74 -16 -78 -22 -84C-28 -76 -40 -74 -46 -84C-54 -88 -60 -84 -64 -78C-72 -62 -84 -66 -88 -78C-98 -86 -108 -80 -112 -70C-118 -58 -128 -60 -132 -66C-140 -66 -146 -50 -154 -48C-160 -48 -161 -52 -161 -58Z',
    ) +
    cap(
      'M14 -86C28 -108 56 -121 88 -117C112 -113 134 -98 146 -76C140 -70 134 -76 126 -82C118 -88 108 -84 104 -76C98 -70 90 -74 88 -82C78 -90 68 -86 62 -80C54 -74 46 -78 44 -86C34 -90 24 -78 14 -86Z',
    )
  );
}

/** The last of its smoke. */
const smoke = () =>
  stroke('46 -112 3, 58 -124 7, 48 -136 9, 60 -148 8, 54 -162 2', '#C9C3D6', `opacity=".4" ${blurred(2.2)}`) +
  stroke('40 -116 9, 44 -110 8', '#1E0E18');

/** The three moods of the common series. In their hands the screen lets sparks dance. */
export function series(mood: 'cold' | 'normal' | 'warm'): string {
  const cord = '6 -66 15, 2 -92 13, 10 -112 12, 28 -120 11, 42 -112 10';
  const bowl: Pose['front'] = [
    { line: '88 52 34, 116 98 31, 72 132 26', hand: 'cup', turn: 176, flip: true },
    { line: '-90 52 34, -118 98 31, -74 132 26', hand: 'cup', turn: 4 },
  ];
  const poses: Record<typeof mood, Pose> = {
    cold: {
      skin: FROST,
      spark: 0,
      face: {
        left: { look: [-0.5, 0.1], lid: [0.3, 0.42] },
        right: { look: [-0.5, 0.1], lid: [0.26, 0.36] },
        brows: { left: [-6, 10], right: [-8, 8] },
        mouth: 'chattering',
      },
      held: snow() + smoke(),
      front: [
        { line: '106 50 36, 82 104 31, 0 114 28, -70 78 25', hand: 'rest', turn: -142 },
        { line: '-106 50 36, -84 102 31, 0 112 28, 72 74 25', hand: 'rest', turn: -38, flip: true },
      ],
    },
    normal: {
      spark: 0.85,
      face: {
        left: { look: [0.35, 0.75], lid: [0.34, 0.3] },
        right: { look: [-0.2, 0.75], lid: [0.34, 0.3] },
        brows: { left: [-4, -8], right: [-8, -14] },
        mouth: 'content',
      },
      front: bowl,
    },
    warm: {
      skin: { ...RED, base: '#E23A2E', light: '#FF7A3E', glow: '#FFC06A' },
      face: {
        left: { look: [0.1, 0], lid: [0.2, 0.06], under: 0.14 },
        right: { look: [-0.1, 0], lid: [0.2, 0.06], under: 0.14 },
        brows: { left: [18, -10], right: [16, -14] },
        mouth: 'grudging',
      },
      front: bowl,
    },
  };
  return moved(mascot({ cord, ...poses[mood] }), 635, 388, 0, 2.32);
}
