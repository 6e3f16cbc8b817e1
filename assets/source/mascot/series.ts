import { blurred, moved, oval, shape, stroke, within } from '@/assets/source/paint';
import { both } from './arm';
import type { Skin } from './body';
import { mascot, type Pose } from './mascot';
import { ARMS } from './poses';

const CHILLED: Skin = { base: '#93AEF2', light: '#D0E6FF', shade: '#6672CE', blush: '#FF9DB8' };
const SUNNY: Skin = { base: '#FF4A58', light: '#FF9478', shade: '#D81E48', blush: '#FFB89E' };

/** In the red that it has lost. */
function scarf(): string {
  const knitted = (d: string, base: string, stripes: string[]) =>
    within([d], shape(d, base) + stripes.map((line) => stroke(line, '#FFF5E8')).join(''));
  return (
    knitted('M52 84L86 74C98 96 108 120 112 146L76 156C72 130 64 106 52 84Z', '#D92650', [
      '60 128 8, 116 112 8',
      '60 144 8, 116 128 8',
    ]) +
    [80, 90, 100, 110]
      .map((x) => stroke(`${x} ${175 - x * 0.28} 6, ${x + 2} ${187 - x * 0.28} 5`, '#D92650'))
      .join('') +
    knitted(
      'M-122 50C-60 76 60 76 122 50C132 56 118 80 104 86C50 108 -50 108 -104 86C-118 80 -132 56 -122 50Z',
      '#FA4462',
      [-84, -42, 0, 42, 84].map((x) => `${x * 1.06} 50 9, ${x * 0.94} 110 9`),
    )
  );
}

const snow = () =>
  shape(
    'M-146 -88C-136 -118 -106 -132 -78 -131C-54 -130 -32 -120 -22 -104C-24 -92 -38 -92 -46 -98C-52 -84 -72 -82 -80 -94C-90 -84 -104 -84 -110 -90C-120 -72 -146 -72 -146 -88Z',
    '#F7FBFF',
  );

const shiver = (side: number) =>
  moved(
    stroke('176 -62 3, 182 -50 5, 176 -38 5, 182 -26 5, 176 -14 3', '#C4E6FF') +
      stroke('194 -52 3, 199 -42 4, 194 -32 4, 199 -22 3', '#C4E6FF'),
    -4 * side,
    -56,
    0,
    side,
    1,
  );

/** The screen lets sparks dance on this spot, so the face stays above it. */
const ember = (strength: number) => oval(0, 98, 52, 26, '#FFB45E', `opacity="${strength}" ${blurred(15)}`);

const MOODS = {
  cold: {
    skin: CHILLED,
    turn: -4,
    face: { eyes: 'pleading', mouth: 'trembling', brows: [3, 26] },
    behind: both(ARMS.offering),
    held: scarf() + snow() + shiver(-1) + shiver(1),
  },
  normal: {
    face: { eyes: 'open', mouth: 'content' },
    behind: both(ARMS.resting),
    shine: ember(0.6),
  },
  warm: {
    skin: SUNNY,
    face: { eyes: 'laughing', mouth: 'glad' },
    behind: both(ARMS.waving),
    shine: ember(0.85),
  },
} satisfies Record<string, Pose>;

/** The three moods of the common series. */
export const series = (mood: keyof typeof MOODS) => moved(mascot(MOODS[mood]), 635, 388, 0, 2.3);
