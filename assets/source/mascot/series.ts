import { moved, oval, shape, stroke, within } from '@/assets/source/paint';
import { arm, both } from './arm';
import { plainHeart, type Skin } from './body';
import { blaze } from './fire';
import { mascot } from './mascot';
import { ARMS } from './poses';

const CHILLED: Skin = { base: '#93AEF2', light: '#D0E6FF', shade: '#6672CE', blush: '#FF9DB8' };
const SUNNY: Skin = { base: '#F5345A', light: '#FF8078', shade: '#B8123F', blush: '#FFB89E' };

/** A red bobble hat for the cold mascot, which is blue. It sits on one half of the heart, and leaves the notch free. */
function bobbleHat(): string {
  const crown = 'M-56 0C-58 -72 58 -72 56 0Z';
  const zigzag = 'M-60 -24L-45 -34L-30 -24L-15 -34L0 -24L15 -34L30 -24L45 -34L60 -24';
  const bobble = [0, 1, 2, 3, 4, 5, 6].map((tuft) =>
    moved(oval(10, 0, 8, 8, '#FFF5E8'), 0, -62, tuft * 51.4),
  );
  const ribs = [-48, -32, -16, 0, 16, 32, 48].map((x) => {
    const y = (x / 22) ** 2 - 12;
    return stroke(`${x} ${y} 3, ${x} ${y + 14} 3`, '#F3C9B8');
  });
  return (
    within([crown], shape(crown, '#FA4462') + shape(zigzag, 'none', 'stroke="#FFF5E8" stroke-width="5"')) +
    oval(0, -62, 10, 10, '#FFF5E8') +
    bobble.join('') +
    stroke('-54 2 25, 0 -5 25, 54 2 25', '#FFF5E8') +
    ribs.join('')
  );
}

const snowflake = () =>
  [0, 60, 120, 180, 240, 300]
    .map((turn) =>
      moved(
        shape(
          'M0 0V-20M-6 -16L0 -10L6 -16',
          'none',
          'stroke="#E7FBFF" stroke-width="3" stroke-linecap="round"',
        ),
        0,
        0,
        turn,
      ),
    )
    .join('');

const shiver = (side: number) =>
  moved(
    stroke('176 -62 3, 182 -50 5, 176 -38 5, 182 -26 5, 176 -14 3', '#C4E6FF') +
      stroke('194 -52 3, 199 -42 4, 194 -32 4, 199 -22 3', '#C4E6FF'),
    -4 * side,
    44,
    0,
    side,
    1,
  );

/**
 * The parts of the huddling arms that lie in front of the heart: from the elbows on. The rest comes from behind its
 * sides.
 */
const forearms = () => within(['M-200 74H-80V40H80V74H200V160H-200Z'], both(ARMS.huddling).map(arm).join(''));

const cold = () =>
  mascot({
    skin: CHILLED,
    turn: -3,
    face: { eyes: 'pleading', mouth: 'trembling', brows: [3, 26] },
    behind: both(ARMS.huddling),
    held: forearms() + moved(bobbleHat(), -96, -96, -26, 0.98) + shiver(-1) + shiver(1),
  }) +
  moved(snowflake(), 186, -112, 10) +
  moved(snowflake(), 6, -138, 0, 0.7) +
  moved(snowflake(), -176, 96, 20, 0.85) +
  moved(snowflake(), 176, 100, 0, 0.65);

const normal = () =>
  mascot({
    turn: 5,
    face: { eyes: 'laughing', mouth: 'pleased', brows: [0, 10] },
    behind: both(ARMS.resting),
  }) + moved(plainHeart('#FFA9A3', '#F5708A'), -176, -112, -18, 0.13);

/** The mascot is smaller than in the other two moods, so that the flames have room above it. */
const warm = () =>
  moved(
    blaze() +
      mascot({
        skin: SUNNY,
        face: { eyes: 'starry', mouth: 'beaming', brows: [8, 6] },
        behind: both(ARMS.resting),
      }),
    0,
    4,
    0,
    0.87,
  );

const MOODS = { cold, normal, warm };

/**
 * The mascot that shows how the pair's days in a row are doing, in one of three moods. The application draws sparks
 * at the heart's lower tip, so the face stays above that.
 */
export const series = (mood: keyof typeof MOODS) => moved(MOODS[mood](), 635, 388, 0, 2.3);
