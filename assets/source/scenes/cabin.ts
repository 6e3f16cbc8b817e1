/*
 * Paints a snowy night from the sky down to the flakes in front, as SVG markup in which later
 * parts cover earlier ones. The main function scatters stars, trees and flakes with one shared
 * source of numbers, and it places the house, footprints, heart and fox between the layers. Most
 * of the cold surfaces are lit from the moon's side, while the window and door add warm light of
 * their own. The house and the tracks use scene coordinates and must be moved together; firs and
 * fox are drawn around an origin and placed by the caller.
 */
import { blurred, moved, shape, solid, sprayed, stroke, within } from '@/assets/source/paint';
import { dice, type Point } from '@/assets/source/vector';
import { bands, glow, land } from './stage';
import { scribble } from './things';

/**
 * Points from a surface towards the moon, up and to the left, where the disc is drawn around 214,
 * 130.
 */
const MOON: Point = [-0.7, -0.7];
const SNOW = { base: '#8F7BA8', light: '#DCCBE6', shade: '#5D4A7E' };

/** Two tracks through the snow that become one on the way to a lit house. */
export function cabin(): string {
  // Stars, both woods and the falling snow take their numbers from this in turn. An extra throw in
  // an earlier step shifts the numbers of all the later ones.
  const throwDice = dice(8);
  const stars = Array.from({ length: 90 }, () => {
    // The power crowds the stars towards the top of the sky: a throw of 0.5 gives a height of
    // about 114 instead of 150. None lies below 300.
    const [x, y, size] = [throwDice() * 1080, throwDice() ** 1.4 * 300, 0.7 + throwDice() * 1.5];
    return `<circle cx="${x}" cy="${y}" r="${size}" fill="#FFEBD6" opacity="${0.4 + throwDice() * 0.6}"/>`;
  });
  // A row of firs from left to right, 17 to 37 apart. The height is divided by 100 because a fir
  // is drawn 100 high, and each one varies from 0.7 to 1.3 times: a height of 84 gives trees
  // between about 59 and 109.
  const wood = (y: number, from: number, to: number, height: number, base: string, light: string) => {
    const trees: string[] = [];
    for (let x = from; x < to; x += 17 + throwDice() * 20) {
      trees.push(
        moved(fir(base, light), x, y + throwDice() * 12, 0, (height * (0.7 + throwDice() * 0.6)) / 100),
      );
    }
    return trees.join('');
  };
  // Layers run from far to near: sky, moon, mountains, haze, two woods, snowfield, house, tracks,
  // single firs, fox, foreground and flakes. The second wood is taller, darker and lower, so it
  // reads as nearer than the first.
  return (
    bands([
      [0, '#1B1233'],
      [90, '#2C1B49'],
      [190, '#4B2A5F'],
      [280, '#7E416E'],
      [340, '#B25C78'],
    ]) +
    stars.join('') +
    glow(214, 130, 120, '#F5C9B8', 0.4) +
    solid(
      'M166 130A48 48 0 1 1 262 130A48 48 0 1 1 166 130Z',
      { base: '#FFE9CF', shade: '#F0B9A0' },
      14,
      MOON,
    ) +
    solid(
      'M-60 380L60 300L120 330L230 226L300 290L350 262L440 340L560 280L680 350L800 240L880 300L950 250L1140 360V800H-60Z',
      { base: '#6B4379', light: '#C99BC0' },
      14,
      [-0.9, -0.5],
    ) +
    shape(land('-60 400, 300 380, 700 392, 1140 376'), '#C27A96', `opacity=".6" ${blurred(16)}`) +
    wood(430, -20, 1110, 84, '#4C2E5E', '#8E6A9E') +
    wood(456, -20, 1110, 118, '#382148', '#8E6A9E') +
    solid(land('-60 462, 180 446, 420 456, 660 450, 900 462, 1140 444'), SNOW, 10, [0, -1]) +
    smoke() +
    house() +
    lightOnSnow() +
    tracks() +
    moved(snowHeart(), 372, 540, 0, 2.1, 1.05) +
    [
      [66, 560, 300],
      [186, 520, 190],
      [1010, 566, 330],
      [922, 506, 170],
    ]
      .map(([x = 0, y = 0, height = 0]) => moved(fir('#24153A', '#CDB8DC'), x, y, 0, height / 100))
      .join('') +
    moved(fox(), 952, 606, 0, 0.9) +
    solid(
      land('-60 640, 120 612, 300 660, 540 700, 800 672, 980 628, 1140 640'),
      { base: '#5D4A7E', light: '#B7A2CB' },
      14,
      [0, -1],
    ) +
    Array.from({ length: 130 }, () => {
      // The third power keeps most flakes small: a throw of 0.5 gives 1.6, and the largest stay
      // below 6. Bigger flakes are fainter, down to about 0.27, and those above 3 are also
      // blurred, as if close to the eye.
      const size = 1 + throwDice() ** 3 * 5;
      return `<circle cx="${throwDice() * 1080}" cy="${throwDice() * 720}" r="${size}" fill="#FFF4EC" opacity="${0.75 - size * 0.08}" ${size > 3 ? blurred(1.5) : ''}/>`;
    }).join('')
  );
}

/** A fir, 100 high, its foot at the origin. It has snow on the side of the moon. */
function fir(base: string, light: string): string {
  // From the lowest tier to the top, since each one overlaps the tier beneath it.
  const tiers = [
    'M0 -44L32 -2L16 -8L2 -1L-14 -7L-33 0Z',
    'M0 -64L26 -26L13 -31L3 -24L-10 -30L-27 -24Z',
    'M0 -84L19 -50L9 -54L2 -48L-8 -53L-20 -48Z',
    'M0 -100L13 -72L5 -74L0 -70L-6 -74L-13 -71Z',
  ];
  // One sprayed line down the left side. It is clipped to every tier and painted again with each,
  // because the next tier's own colour would cover snow that was painted once for the whole tree.
  const snow = stroke('-34 2 6, -14 -46 5, 0 -102 8', light, sprayed(light, 2, 0.6));
  return shape('M-4 -6H4V6H-4Z', base) + tiers.map((d) => within([d], shape(d, base) + snow)).join('');
}

function house(): string {
  // The gable is a triangle that reaches the ground. It also clips the planks, window and door
  // below, so these can be plain shapes that overrun its edges.
  const front = 'M620 206L506 474H734Z';
  const pane = 'M620 250L571 366H669Z';
  const door = 'M596 386H644V474H596Z';
  // The side of the roof that runs back to the right. It starts above the tip of the gable, and
  // the gable is painted over it.
  const roof = 'M620 188L764 216L884 470L744 486Z';
  // Chimney and roof come first, then the front, then the snowy edges that cover the seam between
  // roof and front. Skis and lantern lean and hang before the wall, so they follow it.
  return (
    shape('M700 224V150H732V236Z', '#4A2138') +
    solid('M694 150C700 138 732 138 738 150V158H694Z', SNOW, 4, MOON) +
    solid(roof, { base: '#A08BB8', light: '#E4D5EC', shade: '#4F3C70' }, 26, [-0.8, -0.5]) +
    stroke('640 232 1, 700 360 5, 742 466 1', '#7C689A', 'opacity=".6"') +
    solid(front, { base: '#5F2A3C', shade: '#3C1630' }, 16, [0, 0.9]) +
    within(
      [front],
      Array.from({ length: 18 }, (_, index) =>
        shape(`M${508 + index * 13} 190H${509.6 + index * 13}V480H${508 + index * 13}Z`, '#3C1630'),
      ).join('') +
        shape(pane, '#FFC564') +
        within([pane], shape('M560 310H690V372H560Z', '#FFE7AE', sprayed('#FFE7AE', 12))) +
        // Two people, seen through the window.
        shape(
          'M598 366C596 346 602 338 608 336C602 332 602 320 610 319C617 319 619 326 618 331C622 326 630 326 632 333C634 341 628 345 624 346C634 350 638 358 638 366Z',
          '#8E3B32',
        ) +
        shape('M618.4 250H621.6V366H618.4ZM586 330H654V333H586Z', '#5F2A3C') +
        shape(door, '#FFB24E') +
        shape('M600 390H640V474H600Z', '#7A2F38') +
        shape('M607 398H633V426H607Z', '#FFD07A') +
        shape('M619 398H621V426H619ZM607 411H633V413H607Z', '#7A2F38') +
        `<circle cx="634" cy="440" r="2.4" fill="#FFD07A"/>`,
    ) +
    solid(
      'M620 180L488 484L504 488L622 212L738 490L754 484L630 182Z',
      { base: '#CDB9DC', light: '#FBEFF6', shade: '#8F7BA8' },
      5,
      MOON,
    ) +
    solid('M560 474H690L704 496H546Z', { base: '#6E5A90', light: '#DCCBE6' }, 6, [0, -1]) +
    // Two pairs of skis, crossed against the wall.
    stroke('664 482 4, 686 400 4, 690 392 3', '#F0785A') +
    stroke('674 482 4, 696 402 4, 700 394 3', '#F0785A') +
    stroke('694 484 4, 672 404 4, 668 396 3', '#4FA0A0') +
    stroke('704 484 4, 682 402 4, 678 394 3', '#4FA0A0') +
    glow(620, 330, 90, '#FFAA4A', 0.55) +
    moved(
      shape('M-5 -8H5L7 6H-7Z', '#FFE7AE') + shape('M-7 -10H7V-7H-7ZM-8 6H8V9H-8Z', '#3C1630'),
      578,
      402,
    ) +
    glow(578, 402, 26, '#FFC564', 0.8)
  );
}

/**
 * Starts at the top of the chimney and widens from 12 to 60 as it rises, out of the picture.
 */
const smoke = () =>
  stroke(
    '716 140 12, 726 112 20, 712 84 28, 736 52 34, 724 16 44, 750 -30 60',
    '#B58BB0',
    `opacity=".32" ${sprayed('#B58BB0', 6)}`,
  );

/**
 * Two blurred patches, the brighter one inside the other. Both start at the foot of the door and
 * widen towards the viewer, so they have to move with the door.
 */
const lightOnSnow = () =>
  shape('M596 492H648L760 640L520 650Z', '#FFB562', `opacity=".7" ${sprayed('#FFB562', 15)}`) +
  shape('M606 492H638L690 590L570 596Z', '#FFD590', `opacity=".8" ${sprayed('#FFD590', 12)}`);

/** The footprints of two people, who come from the left and from the right, meet, and go on side by side. */
function tracks(): string {
  // Turns a line of points into steps. Even steps fall to one side and odd ones to the other, and
  // the gap sets how far.
  const walk = (points: readonly Point[], gap: number) =>
    points
      .map(([x, y], index) => {
        // Steps shrink with distance: the size is about 9.7 at y = 690 and 3.8 at y = 498, near
        // the door. The sideways offset depends on it too, so the trail narrows as well.
        const size = ((y - 440) / 260) * 8 + 2;
        const side = index % 2 ? gap : -gap;
        // A dark hollow with a pale rim at its lower edge, which makes the print look pressed in.
        return `<ellipse cx="${x + side * size * 0.12}" cy="${y}" rx="${size * 0.62}" ry="${size * 0.8}" fill="#4F3C70"/>
          <ellipse cx="${x + side * size * 0.12 - 1}" cy="${y + size * 0.7}" rx="${size * 0.6}" ry="${size * 0.22}" fill="#F3E3EE" opacity=".7"/>`;
      })
      .join('');
  // Points on a quadratic curve that is pulled towards bend without touching it.
  const along = (from: Point, bend: Point, to: Point, count: number) =>
    Array.from({ length: count }, (_, index): Point => {
      // With an exponent of 1 this is simply index / count, so the steps are even in t. The end
      // itself is not reached: of 19 points the last has t = 18 / 19.
      const t = 1 - (1 - index / count) ** 1.0;
      const mix = (axis: 0 | 1) =>
        (1 - t) ** 2 * from[axis] + 2 * (1 - t) * t * bend[axis] + t * t * to[axis];
      return [mix(0), mix(1)];
    });
  // The first two trails come from the left and the right and stop close to each other near y =
  // 580. The other two start there with a smaller gap and run side by side to the door.
  return (
    walk(along([250, 690], [400, 600], [566, 578], 19), 7) +
    walk(along([800, 690], [700, 600], [596, 580], 16), 7) +
    walk(along([570, 570], [590, 540], [612, 498], 9), 4) +
    walk(along([594, 572], [608, 540], [624, 498], 9), 4)
  );
}

/** Drawn in the snow with a ski pole: a groove, and its rim in the moonlight. */
const snowHeart = () => scribble('#E4D5EC', 'transform="translate(.6 2.6)"') + scribble('#5A4480');

/**
 * The tail begins inside the body in the same orange, so no seam shows, and its pale tip is laid
 * over it.
 */
const fox = () =>
  solid(
    'M-14 10C-20 -8 -8 -20 2 -22L4 -34L12 -26L20 -34L22 -20C26 -12 20 -8 14 -6C20 0 20 8 18 12Z',
    { base: '#E8683A', light: '#FFB070', shade: '#9C3A38' },
    5,
    MOON,
  ) +
  stroke('-10 8 6, -28 6 12, -38 -6 6, -40 -12 1', '#E8683A') +
  stroke('-34 -2 6, -40 -10 4, -42 -14 1', '#FFE9CF') +
  `<circle cx="10" cy="-18" r="1.6" fill="#1B1233"/><circle cx="18" cy="-18" r="1.6" fill="#1B1233"/><circle cx="15" cy="-11" r="1.8" fill="#1B1233"/>`;
