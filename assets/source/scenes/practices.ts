/*
 * Makes the list of covers as SVG markup, one entry for each key of `topics` and in that order.
 * Markup is joined from back to front, so a later ball covers an earlier one. Nothing is drawn
 * until an entry's `draw` is called, which lays the shared ground under the figures of its topic.
 */
import { drawing, group, shape, solid, sprayed, stroke } from '@/assets/source/paint';
import { glow } from './stage';

/**
 * Two half circles, since an SVG arc that ends where it starts draws nothing.
 */
const ball = (x: number, y: number, r: number) =>
  `M${x - r} ${y}A${r} ${r} 0 1 1 ${x + r} ${y}A${r} ${r} 0 1 1 ${x - r} ${y}Z`;
const one = (x: number, y: number, r: number, details = '') =>
  solid(
    ball(x, y, r),
    { base: '#D1323E', light: '#FF9A72', shade: '#7D1238' },
    r * 0.36,
    [-0.6, -0.8],
    details,
  );
const other = (x: number, y: number, r: number, details = '') =>
  solid(
    ball(x, y, r),
    { base: '#E0A34E', light: '#FFE6B0', shade: '#8E4A3A' },
    r * 0.36,
    [-0.6, -0.8],
    details,
  );

/** The covers of the practices, by topic. Two balls stand for the partners, and show what is difficult between them. */
const topics = {
  quarrel: () =>
    one(142, 186, 62) +
    other(338, 186, 62) +
    stroke('252 70 2, 226 140 9, 258 176 9, 222 226 9, 246 300 2', '#FFE6B0'),
  distance: () =>
    one(84, 208, 40) + other(408, 150, 22) + stroke('128 226 2, 250 236 3, 384 172 1', '#B9606A'),
  // Each r gives one wave of sound. 84 reaches x = 224 and 132 reaches 272, short of the wall at
  // 296.
  unheard: () =>
    one(140, 190, 56) +
    [84, 108, 132]
      .map((r) =>
        stroke(
          `${140 + r * 0.8} ${190 - r * 0.6} 1, ${140 + r} 190 5, ${140 + r * 0.8} ${190 + r * 0.6} 1`,
          '#FF9A72',
        ),
      )
      .join('') +
    solid('M296 84H326V284H296Z', { base: '#6A2A50', light: '#B9606A' }, 8) +
    other(392, 200, 44),
  hurt: () =>
    one(250, 180, 82, stroke('268 90 3, 250 136 8, 276 166 7, 254 204 5, 262 232 1', '#4A0A26')) +
    other(380, 244, 28),
  trust: () => one(196, 198, 72) + other(294, 112, 46),
  load: () => other(240, 262, 34) + one(240, 138, 92),
  // The balls overlap from x = 208 to 276, and the glow sits in the middle of that, at 242.
  intimacy: () =>
    one(198, 180, 78) + group(other(286, 180, 78), 'opacity=".82"') + glow(242, 180, 60, '#FFC46B', 0.6),
};

export const practices = Object.entries(topics).map(([topic, draw]) => ({
  topic,
  draw: () =>
    drawing(
      [0, 0, 480, 360],
      shape('M0 0H480V360H0Z', '#3A1630') +
        shape('M-60 250C120 226 340 262 540 236V420H-60Z', '#6A2044', sprayed('#6A2044', 22)) +
        draw(),
    ),
}));
