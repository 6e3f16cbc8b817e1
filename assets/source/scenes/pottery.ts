/*
 * Draws a pottery workroom and returns it as one string of SVG. Wall, window and shelves come
 * first, then the light from the window, and after it the bench with wheel, bowl and mugs, which
 * the beams therefore do not tint. Vessels, wheel and bowl share one light direction, WINDOW, so
 * their lit sides agree. The vase is a single leaning group, so its rings, heart and mouth tilt
 * together.
 */
import { blurred, group, moved, oval, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { glow } from './stage';
import { HEART } from './things';

/**
 * Up and to the left, where pane draws the window; y grows downwards.
 */
const WINDOW: Point = [-0.8, -0.6];
const CLAY = { base: '#B8624A', light: '#F2A67A', shade: '#6E2E38' };

/** A first vase with a heart on it, and a mug for each of its two makers. */
export function pottery(): string {
  return (
    shape('M0 0H1080V720H0Z', '#5A2A3A') +
    shape('M-100 -100H760L420 500H-100Z', '#8E4A4E', sprayed('#8E4A4E', 60, 1.3)) +
    plaster() +
    pane() +
    shelf() +
    rays() +
    bench() +
    wheel() +
    tools() +
    mugs()
  );
}

function plaster(): string {
  const throwDice = dice(6);
  return Array.from({ length: 60 }, () => {
    const [x, y, length] = [throwDice() * 1080, throwDice() * 480, 20 + throwDice() * 60];
    return stroke(
      `${x} ${y} 1, ${x + length / 2} ${y + 3} 3, ${x + length} ${y + 1} 1`,
      '#FFC9A0',
      'opacity=".07"',
    );
  }).join('');
}

function pane(): string {
  const glass = 'M70 40H330V360H70Z';
  // The view reaches from x 0 to 400 and the glass only from 70 to 330, so within crops it. The
  // bars follow to cross the view. The cactus stands on the sill: its pot ends at 352 + 28 = 380,
  // just below the sill's top at 378.
  return (
    solid('M48 18H352V386H48Z', { base: '#6E3440', light: '#E8A078', shade: '#3E1A2C' }, 8) +
    within(
      [glass],
      shape(glass, '#FFD79A') +
        shape('M0 200C120 150 260 190 400 140V420H0Z', '#F5A468', sprayed('#F5A468', 16)) +
        stroke(
          '60 300 30, 120 262 44, 170 290 40, 240 250 50, 340 290 46',
          '#A8606A',
          sprayed('#A8606A', 6),
        ) +
        shape('M0 310C120 286 260 320 400 296V420H0Z', '#8A4658'),
    ) +
    shape('M196 40H204V360H196ZM70 196H330V203H70Z', '#6E3440') +
    solid('M34 378H366V398H34Z', { base: '#8A4850', light: '#FFC090' }, 6, [0, -1]) +
    // A cactus that has been given a scarf.
    moved(
      solid(
        'M-17 0C-22 -30 -20 -66 0 -68C20 -66 22 -30 17 0Z',
        { base: '#5E7F58', light: '#C6D48C', shade: '#34503E' },
        7,
      ) +
        stroke('-16 -34 9, -32 -38 9, -32 -56 8', '#5E7F58') +
        [-9, 0, 9]
          .map((x) => stroke(`${x} -60 1, ${x * 1.3} -30 1.6, ${x} -4 1`, '#34503E', 'opacity=".7"'))
          .join('') +
        stroke('-19 -26 8, 0 -21 9, 19 -26 8', '#D1322E') +
        stroke('12 -24 8, 17 -10 8, 14 2 7', '#D1322E') +
        solid('M-22 0H22L17 28H-17Z', CLAY, 6),
      284,
      352,
    )
  );
}

type Vessel = [x: number, width: number, height: number, colour: string, lean: number];

function vessel([x, width, height, colour, lean]: Vessel): string {
  // The whole outline scales with w and h: width 54 and height 84 put the foot 14.85 to either
  // side, the neck 12.15 and the rim 16.2. The control points go beyond w, but the belly itself
  // reaches only about 0.97 of it.
  const [w, h] = [width / 2, height];
  const d = `M${-w * 0.55} 0C${-w * 1.15} ${-h * 0.2} ${-w * 1.1} ${-h * 0.6} ${-w * 0.45} ${-h * 0.78}C${-w * 0.35} ${-h * 0.86} ${-w * 0.5} ${-h * 0.96} ${-w * 0.6} ${-h}H${w * 0.6}C${w * 0.5} ${-h * 0.96} ${w * 0.35} ${-h * 0.86} ${w * 0.45} ${-h * 0.78}C${w * 1.1} ${-h * 0.6} ${w * 1.15} ${-h * 0.2} ${w * 0.55} 0Z`;
  // The shadow stretches 1.9 w to the right, away from the window. The floor of 6 takes effect
  // below a width of about 35; the narrowest vessel on the shelves is 40.
  return moved(
    shape(`M${-w} -3H${w * 1.9}L${w * 1.3} 4H${-w}Z`, '#2A0F22', `opacity=".4" ${blurred(4)}`) +
      solid(d, { base: colour, light: '#FFD0A0', shade: '#4A1E34' }, Math.max(6, w * 0.34), WINDOW) +
      `<ellipse cx="0" cy="${-h}" rx="${w * 0.6}" ry="${w * 0.13}" fill="#3E1A2C"/>`,
    x,
    0,
    lean,
  );
}

function shelf(): string {
  // Vessels stand with their foot at 0 and are shifted as a group to the board's top. The board
  // goes last and covers the part of their shadows that falls below that line.
  const board = (y: number, vessels: Vessel[]) =>
    moved(vessels.map(vessel).join(''), 0, y) +
    shape(`M430 ${y + 16}H1040V${y + 40}H430Z`, '#2A0F22', `opacity=".4" ${blurred(8)}`) +
    solid(
      `M420 ${y}H1050V${y + 17}H420Z`,
      { base: '#8A4A44', light: '#F2A67A', shade: '#54262F' },
      6,
      [-0.2, -1],
    );
  // The lower row leaves x 506 to 712 empty, where the neck of the vase on the wheel rises in
  // front of it.
  return (
    board(150, [
      [476, 54, 84, '#A8505A', 0],
      [548, 66, 58, '#D9A066', 3],
      [622, 40, 104, '#6E7F78', -2],
      [700, 74, 74, '#C9705A', 4],
      [786, 46, 92, '#E0BFA0', -5],
    ]) +
    board(318, [
      [470, 72, 66, '#7A8A7A', -3],
      [742, 60, 88, '#A8505A', 5],
      [824, 52, 60, '#D9A066', -4],
      [960, 64, 78, '#6E7F78', 2],
    ])
  );
}

/** A mug, its foot at the origin and its handle to the right. */
const mug = (base: string, light: string, shade: string) =>
  stroke('22 -36 7, 38 -32 7, 36 -14 7, 20 -10 7', base) +
  solid('M-26 -46H26C28 -28 26 -10 20 0H-20C-26 -10 -28 -28 -26 -46Z', { base, light, shade }, 4, WINDOW) +
  oval(0, -46, 26, 4.5, shade, `stroke="${light}" stroke-width="1.5"`) +
  stroke('-15 -24 2, -10 -29 2.6, -5 -24 2', '#33060F') +
  stroke('15 -24 2, 10 -29 2.6, 5 -24 2', '#33060F') +
  stroke('-6 -17 1.6, 0 -13 2.4, 6 -17 1.6', '#33060F') +
  oval(-17, -18, 4, 2.5, '#FFA9A3') +
  oval(17, -18, 4, 2.5, '#FFA9A3');

/** The two mugs, which came out crooked: each leans towards the other. */
const mugs = () =>
  oval(860, 616, 120, 12, '#2A0F22', `opacity=".55" ${blurred(6)}`) +
  moved(mug('#E0404A', '#FF9A72', '#7D1238'), 796, 614, 3, -2.1, 2.3) +
  moved(mug('#5EA0A0', '#C6E4D4', '#27485A'), 912, 614, -3, 2.1, 2.5) +
  moved(solid(HEART, { base: '#FA4462', light: '#FFB0A0' }, 5), 852, 452, -8, 0.8);

/**
 * Screen blending lightens what is already painted underneath, so this group must come after the
 * wall and the shelves. The dust sits inside the group to blend in the same way.
 */
const rays = () =>
  group(
    shape('M80 30L330 30L900 720H420Z', '#FFD08C', `opacity=".16" ${blurred(10)}`) +
      shape('M204 40L330 40L880 720H640Z', '#FFE3B0', `opacity=".12" ${blurred(6)}`) +
      dust(),
    'style="mix-blend-mode:screen"',
  );

function dust(): string {
  const throwDice = dice(13);
  return Array.from({ length: 70 }, () => {
    const y = 90 + throwDice() * 560;
    // The swarm drifts right by 0.7 for each step down, along the slant of the beams: it is placed
    // around x 193 at y 90 and around 585 at y 650.
    const x = 130 + y * 0.7 + (throwDice() - 0.4) * 260;
    return `<circle cx="${x}" cy="${y}" r="${0.8 + throwDice() * 1.8}" fill="#FFE9C0" opacity="${0.3 + throwDice() * 0.6}"/>`;
  }).join('');
}

const bench = () =>
  solid(
    'M-20 604C200 588 800 590 1100 602V760H-20Z',
    { base: '#6A323C', light: '#D98A68', shade: '#3E1A2C' },
    10,
    [-0.2, -1],
  ) +
  stroke('80 650 1, 300 644 3, 520 650 1', '#3E1A2C', 'opacity=".6"') +
  stroke('600 676 1, 820 668 3, 1040 676 1', '#3E1A2C', 'opacity=".6"') +
  shape('M330 620C480 596 780 600 830 628C760 660 440 664 330 620Z', '#2A0F22', `opacity=".5" ${blurred(9)}`);

function wheel(): string {
  const vase =
    'M452 590C420 540 410 470 452 420C478 388 480 352 462 318C456 300 462 288 476 284C510 274 560 268 590 276C604 282 604 296 598 310C584 344 594 380 624 412C664 456 650 540 606 590Z';
  // The middle of each stroke lies 11 or more below its ends, so the ring seems to go round the
  // vase. from and to follow the outline at that height and must change with it.
  const ring = (y: number, from: number, to: number) =>
    stroke(`${from} ${y} 1, ${(from + to) / 2} ${y + 11} 4, ${to} ${y - 2} 1`, '#7A3440', 'opacity=".5"') +
    stroke(`${from} ${y + 5} 1, ${(from + to) / 2} ${y + 16} 3, ${to} ${y + 3} 1`, '#FFC090', 'opacity=".4"');
  // skewX(-5) moves a point left by about 0.087 of its y, and the shift of 52 makes up for it at
  // the foot: near y 590 the two cancel, while the mouth at y 284 ends 27 further right. The group
  // opens and closes in separate strings, so all parts of the vase must stay between them. The
  // grooves use 0.156 because the disc itself measures 30 to 192.
  return (
    solid('M470 640H590V720H470Z', { base: '#4A2432', light: '#B8685A' }, 8) +
    solid(
      'M338 606A192 30 0 1 0 722 606V622A192 34 0 0 1 338 622Z',
      { base: '#5E3A44', light: '#E8A078', shade: '#2E1426' },
      8,
      WINDOW,
    ) +
    `<ellipse cx="530" cy="604" rx="192" ry="30" fill="#8A5A58"/>` +
    [150, 118, 86]
      .map(
        (rx) =>
          `<ellipse cx="530" cy="604" rx="${rx}" ry="${rx * 0.156}" fill="none" stroke="#5E3A44" stroke-width="2" opacity=".7"/>`,
      )
      .join('') +
    `<ellipse cx="552" cy="602" rx="112" ry="15" fill="#3E1A2C" opacity=".55" ${blurred(5)}/>` +
    '<g transform="translate(52 0) skewX(-5)">' +
    solid(
      vase,
      { base: '#C46A4C', light: '#FFBE8C', shade: '#6E2838' },
      34,
      WINDOW,
      ring(322, 464, 600) +
        ring(356, 478, 590) +
        ring(420, 452, 628) +
        ring(470, 430, 646) +
        ring(524, 428, 644) +
        ring(562, 440, 626) +
        moved(shape(HEART, '#D1243E', 'stroke="#FFE3C4" stroke-width="3"'), 536, 484, 0, 1.9),
    ) +
    `<ellipse cx="532" cy="284" rx="66" ry="11" fill="#FFBE8C" transform="rotate(-4 532 284)"/>` +
    `<ellipse cx="533" cy="286" rx="56" ry="8" fill="#4A1A2C" transform="rotate(-4 533 286)"/></g>` +
    glow(450, 380, 90, '#FFB070', 0.18)
  );
}

/**
 * The water's ellipse is smaller than the rim's and lies 2 lower, which leaves a pale edge. The
 * sponge follows, so that it lies on the water.
 */
const tools = () =>
  // Water and a sponge.
  moved(
    shape('M-80 30C-20 44 70 44 120 30L60 20Z', '#2A0F22', `opacity=".5" ${blurred(7)}`) +
      solid(
        'M-78 -20C-74 26 -40 38 0 38C40 38 74 26 78 -20Z',
        { base: '#5E7A80', light: '#C6DCCF', shade: '#2A3E4E' },
        13,
        WINDOW,
      ) +
      `<ellipse cx="0" cy="-20" rx="78" ry="15" fill="#A8C0B4"/><ellipse cx="0" cy="-18" rx="68" ry="11" fill="#8A5A58"/>` +
      stroke('-50 -18 1, -20 -13 2.4, 10 -17 1', '#FFD9B0', 'opacity=".8"') +
      solid(
        'M16 -26C22 -40 56 -42 62 -28C64 -16 30 -10 16 -26Z',
        { base: '#F0BE62', light: '#FFE9B0', shade: '#B8783A' },
        5,
        WINDOW,
      ),
    224,
    622,
  );
