import { moved, shape, stroke } from '@/assets/source/paint';
import { type Arm, arm, both, MITTEN, mirrored, woollen } from './arm';
import { OUTLINE, plainHeart, spark } from './body';
import { face } from './face';
import { mascot } from './mascot';

// biome-ignore format: a curve reads best on one line
export const ARMS = {
  resting: { curve: [[104, 34], [146, 44], [166, 74]] },
  waving: { curve: [[104, 52], [168, 52], [186, 2]] },
  cheering: { curve: [[110, 40], [170, 34], [192, -22]] },
  offering: { curve: [[100, 56], [140, 70], [172, 54]] },
  hugging: { curve: [[90, 46], [190, 76], [282, 32]] },
  huddling: { curve: [[126, 24], [152, 122], [56, 92]], flip: true },
  spread: { curve: [[103, 67], [152, 72], [178, 48]] },
} satisfies Record<string, Arm>;

export const hand = () =>
  mascot({
    turn: -7,
    face: { eyes: 'open', mouth: 'glad', brows: [3, 10] },
    behind: [mirrored(ARMS.resting), ARMS.waving],
  }) +
  stroke('176 -100 4, 194 -104 6, 211 -99 4', '#FFD06E') +
  stroke('228 -82 4, 234 -68 6, 234 -52 4', '#FFD06E');

/** A tulip. The hand holds its stem at the origin. */
const tulip = () =>
  stroke('-3 56 8, 0 0 8, 2 -64 7', '#6FB07A') +
  shape('M2 -32C6 -52 18 -62 32 -62C30 -44 20 -34 2 -32Z', '#8CCB8E') +
  shape('M-14 -100Q-8 -120 2 -126Q12 -120 18 -100L2 -70Z', '#F58CA8') +
  shape('M28 -116C36 -84 26 -60 2 -60C-12 -76 0 -106 28 -116Z', '#FFB0C4') +
  shape('M-24 -116C-32 -84 -22 -60 2 -60C20 -70 8 -104 -24 -116Z', '#FFD6DE');

export const flirt = () =>
  mascot({
    turn: -8,
    face: { eyes: 'winking', rightEye: 'open', mouth: 'sly', brows: [2, 6] },
    behind: [mirrored(ARMS.resting), { ...ARMS.offering, grips: moved(tulip(), 0, 0, 12) }],
  });

/**
 * Two hearts cheek to cheek. The mascot's arm lies across the yellow one, whose mitten comes round from behind the
 * mascot.
 */
export const hug = () => {
  const other =
    plainHeart('#FFD36E', '#F09A44') + face({ eyes: 'laughing', mouth: 'glad' }, { blush: '#FF8F6E' });
  const itself = mascot({ face: { eyes: 'dreaming', mouth: 'pleased', brows: [-6, 14] } });
  const left = (content: string) => moved(content, -66, 20, 11, 0.64);
  const right = (content: string) => moved(content, 108, 14, -11, 0.64);
  return (
    right(other) +
    left(arm(ARMS.hugging) + itself + moved(woollen(MITTEN), -132, 74, -22, 0.95)) +
    moved(plainHeart('#FFA9A3', '#F5708A'), 14, -112, -10, 0.17) +
    moved(plainHeart('#FFA9A3', '#F5708A'), 58, -146, 14, 0.1)
  );
};

export const welcome = () =>
  mascot({
    turn: -5,
    face: { eyes: 'laughing', mouth: 'laughing', brows: [0, 10] },
    behind: both(ARMS.cheering),
  }) +
  moved(spark(), -178, -138, -12, 0.8) +
  moved(spark(), 172, -164, 10, 0.6) +
  moved(plainHeart('#FFA9A3', '#F5708A'), -14, -166, -12, 0.13);

const HERO = { x: 256, y: 240, scale: 0.95 };

/**
 * The mascot of the welcome page, with its arms spread. That page turns the arms about their shoulders, which lie on
 * the very edge of the heart.
 */
export const heartHug = () =>
  moved(
    mascot({ face: { eyes: 'open', mouth: 'glad', brows: [3, 12] }, behind: both(ARMS.spread) }),
    HERO.x,
    HERO.y,
    0,
    HERO.scale,
  );

/**
 * The outlines of the three parts into which the welcome page cuts `heartHug`, so that the arms can turn about their
 * shoulders behind the body.
 */
export function heartHugPieces() {
  const arm = (side: -1 | 1) => {
    const x = (distance: number) => HERO.x + side * distance;
    const shoulder = `H${x(98)}A10 10 0 0 ${side < 0 ? 1 : 0} ${x(98)} 314`;
    return `M${x(246)} 232H${x(166)}L${x(130)} 290L${x(118)} 294${shoulder}L${x(116)} 322H${x(246)}Z`;
  };
  const body = OUTLINE.replace(
    /(-?[\d.]+) (-?[\d.]+)/g,
    (_, x, y) => `${(HERO.x + x * HERO.scale).toFixed(1)} ${(HERO.y + y * HERO.scale).toFixed(1)}`,
  );
  return { body, left: arm(-1), right: arm(1) };
}

/**
 * The mascot peeks over the edge of a card and holds on to it. Only the eyes and the mouth differ between the frames.
 */
export function peek(frame: 'whole' | 'shut' | 'smile'): string {
  // The application cuts an ellipse round each hand out of this picture, and lays it over the card's edge. The mitten
  // fills the whole ellipse, or some of the red heart would show on the card.
  const grip =
    woollen('M-27 0A27 18 0 1 1 27 0A27 18 0 1 1 -27 0Z') + stroke('10 1 2, 12 8 3.5, 10 15 3', '#DDA592');
  const heart = mascot({
    face: { eyes: frame === 'shut' ? 'dreaming' : 'open', mouth: frame === 'smile' ? 'glad' : 'content' },
  });
  return moved(heart + moved(grip, -74, 88) + moved(grip, 74, 88, 0, -1, 1), 51, 48.4, 0, 0.27);
}
