/*
 * Paints two night scenes, `ajar` and `nightcap`, as SVG markup. Both pass their content to
 * `canvas`, which lays the dark ground under it and fades its edges over it. Within a scene the
 * parts are joined from back to front, and the helpers draw about their own origin until `moved`
 * places and scales them.
 */
import { blurred, drawing, moved, oval, shape, solid, sprayed, stroke } from '@/assets/source/paint';
import { dice, through } from '@/assets/source/vector';
import { glow } from './stage';
import { candle, wineGlass } from './things';

/**
 * The background on which the application shows these pictures. They fade into it, so that they seem to have no edge.
 */
const DARK = '#21161D';

/**
 * Both frames must follow the content, as they hide its edges. The first is a large rectangle with
 * a rounded hole, cut by `evenodd`, and it reaches far outside so that its own blurred rim stays
 * out of sight. The second has no fill rule: its hole stays open because the inner outline runs
 * against the outer one. Drawn in the same direction, it would cover the whole picture.
 */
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

/** A door left ajar, a tie on its handle, and shoes that somebody has left in front of it. */
export function ajar(): string {
  // Here `light` is darker than `shade`, the reverse of the door itself, so the panels look sunk
  // in.
  const panel = (d: string) => solid(d, { base: '#5E1A38', light: '#3A0E26', shade: '#A8384A' }, 8);
  // The door covers the bright opening from x = 324 to 574 and leaves the gap up to 676 lit. Its
  // free edge is shorter than its hinged one, which turns it away from the viewer. The nearer shoe
  // is lower, larger and painted later.
  return canvas(
    shape('M0 0H1000V900H0Z', '#3A1229') +
      shape('M0 640H1000V900H0Z', '#2A0E20') +
      shape('M0 616H1000V642H0Z', '#521A34') +
      solid('M296 642V96H704V642Z', { base: '#7A2840', light: '#C9585A' }, 8, [0.8, -0.4]) +
      shape('M324 642V124H676V642Z', '#FF9E5E') +
      oval(620, 400, 70, 210, '#FFE0A0', sprayed('#FFE0A0', 30, 1.4)) +
      shape('M570 642H676L860 900H330Z', '#E8704E', sprayed('#E8704E', 9, 1.4)) +
      shape('M580 642H670L760 800H480Z', '#FFB878', sprayed('#FFB878', 22, 1.4)) +
      solid('M324 124L574 160V622L324 642Z', { base: '#6E1E3C', light: '#F07A5A' }, 9, [1, 0]) +
      panel('M358 172L500 188V350L358 346Z') +
      panel('M358 396H500V586L358 596Z') +
      glow(630, 400, 200, '#FF8A4E', 0.45) +
      moved(tie(), 532, 372) +
      oval(618, 722, 46, 6, '#4A0E24', `opacity=".8" ${blurred(3)}`) +
      moved(shoe(), 578, 722, 0, 0.52) +
      oval(560, 748, 50, 7, '#4A0E24', `opacity=".8" ${blurred(3)}`) +
      moved(shoe(), 518, 748, 0, 0.56),
  );
}

function tie(): string {
  const silk = { base: '#4E8A8C', light: '#B8E0CC', shade: '#27485A' };
  // Each stripe climbs 36 from left to right: 80 gives a line from y = 102 to 66.
  const stripes = [80, 112, 144, 176].map((y) => stroke(`-40 ${y + 22} 7, 40 ${y - 14} 7`, '#F3D9BE'));
  return (
    stroke('0 46 9, -19 4 9, 0 -18 9, 19 4 9, 0 46 9', silk.base) +
    solid(
      'M-16 0A16 16 0 1 1 16 0A16 16 0 1 1 -16 0Z',
      { base: '#E8A840', light: '#FFF0C0', shade: '#9C5A2E' },
      5,
    ) +
    solid('M-8 58H8L26 180L0 212L-26 180Z', silk, 6, [1, -0.2], stripes.join('')) +
    solid('M-16 34H16L9 62H-9Z', silk, 5, [1, -0.2])
  );
}

/** A shoe, its heel at the origin and its toe to the right. */
const shoe = () =>
  shape('M-8 -70L20 -56C10 -40 8 -20 8 0H1C1 -26 -2 -48 -8 -70Z', '#8A0E2A') +
  solid(
    'M2 -112C22 -96 46 -54 76 -36C88 -30 100 -34 108 -36C126 -24 148 -16 156 -4C140 2 96 2 72 0C50 -6 42 -46 14 -54C-14 -60 -14 -90 2 -112Z',
    { base: '#D81E3C', light: '#FF9A82', shade: '#7A0C28' },
    6,
    [0.2, -1],
  );

/** Two glasses that lean together, a candle, and a blindfold that somebody has taken off. */
export function nightcap(): string {
  const throwDice = dice(23);
  const lights = Array.from({ length: 26 }, () => {
    // Four throws for each light, the fourth for its opacity, so the order of the calls fixes the
    // picture.
    const [x, y, size] = [100 + throwDice() * 800, 110 + throwDice() * 380, 8 + throwDice() * 24];
    return oval(x, y, size, size, '#FF9A62', `opacity="${0.08 + throwDice() * 0.22}" ${blurred(2)}`);
  });
  return canvas(
    shape('M0 0H1000V900H0Z', '#34102A') +
      oval(500, 430, 320, 290, '#6A1836', sprayed('#6A1836', 70, 1.4)) +
      glow(480, 400, 220, '#FF6A4E', 0.5) +
      lights.join('') +
      silk() +
      oval(770, 652, 74, 18, '#9C5A2E') +
      oval(770, 646, 74, 16, '#E8A840') +
      moved(candle(76), 770, 650, 0, 2.5) +
      moved(wineGlass(0.6, '#D1243E'), 280, 650, 0, 3.6) +
      moved(wineGlass(0.4, '#D1243E'), 510, 664, 0, 3.6) +
      moved(kiss(), 520, 286, -12) +
      moved(blindfold(), 520, 744, -6),
  );
}

function silk(): string {
  // The curve must stay open, because the path goes on from its last point, down and back below
  // the canvas. A closed one would already end in Z.
  const edge = through('-100 600, 120 574, 340 596, 600 580, 840 596, 1100 570', false);
  // The same line twice: a dark stroke, then a bright one shifted up and to the left, which makes
  // a ridge beside its shadow.
  const fold = (line: string) =>
    stroke(line, '#5A0E2A', sprayed('#5A0E2A', 10)) +
    stroke(line, '#D9485A', `transform="translate(-8 -20)" ${sprayed('#D9485A', 9)}`);
  return solid(
    `${edge}L1100 1000L-100 1000Z`,
    { base: '#9C2040', light: '#FF8A6A' },
    14,
    [0, -1],
    fold('40 690 2, 200 740 22, 300 860 20') + fold('940 680 2, 800 770 22, 560 860 16'),
  );
}

/**
 * Two lips with a gap between them, 3 high at the corners and 7.5 in the middle.
 */
const kiss = () =>
  shape(
    'M-38 0C-24 -10 -14 -24 0 -14C14 -24 24 -10 38 0C16 -5 -16 -5 -38 0ZM-38 3C-16 4 16 4 38 3C22 30 -22 30 -38 3Z',
    '#FF4A62',
  );

function blindfold(): string {
  const satin = { base: '#2A1430', light: '#8A5A8E' };
  const mask =
    'M0 -42C70 -58 134 -44 134 0C134 46 60 60 22 34Q0 20 -22 34C-60 60 -134 46 -134 0C-134 -44 -70 -58 0 -42Z';
  // The middle lash starts at y = 10, where the lid hangs lowest, and the outer two at 4. The
  // factor 1.3 spreads them: for x = 66 the right one runs from 86 to 92.
  const lashes = (x: number) =>
    stroke(`${x - 30} -6 3, ${x} 10 6, ${x + 30} -6 3`, '#FFD08C') +
    [-20, 0, 20]
      .map((at) => stroke(`${x + at} ${at ? 4 : 10} 4, ${x + at * 1.3} ${at ? 18 : 25} 2`, '#FFD08C'))
      .join('');
  // The ribbons start at 128 on either side, inside the mask's edge at 134, so the mask has to
  // come after them to hide their ends.
  return (
    stroke('-128 0 14, -190 -24 20, -240 6 8, -300 -14 18', satin.base) +
    stroke('128 0 14, 180 26 20, 230 0 8, 280 14 18', satin.base) +
    solid(mask, satin, 8, [0.3, -1]) +
    shape(mask, 'none', 'stroke="#E0A060" stroke-width="3"') +
    lashes(-66) +
    lashes(66)
  );
}
