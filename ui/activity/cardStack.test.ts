/*
 * Runs the stack layout on several screen sizes and compares just the fields each row names, so a
 * row can single out one limit.
 */
import { activityStackFrame } from './cardStack';

// On the usual phone 800 − 24 − 62 − 18 leaves 696; the band takes 0.29 × 800 = 232 and the stack
// 464. A band of 700 is cut to 696 − 220 = 476.
test.each([
  ['a usual phone', [360, 800, 24, 16], { height: 464, bandHeight: 232, cardWidth: 288, cardHeight: 334.08 }],
  ['a low phone', [360, 640, 24, 16], { height: 320, bandHeight: 216, cardWidth: 198.2759, cardHeight: 230 }],
  [
    'a tiny window',
    [360, 500, 24, 16],
    { height: 220, bandHeight: 190, cardWidth: 112.069, cardHeight: 130 },
  ],
  ['a tablet', [800, 1280, 24, 16], { bandHeight: 240, cardWidth: 384 }],
  ['a large bottom inset', [360, 800, 24, 30], { bandHeight: 246 }],
  ['a band of its own', [360, 800, 24, 16, 160], { bandHeight: 160, height: 536 }],
  ['a band that is too low', [360, 800, 24, 16, 60], { bandHeight: 120, height: 576 }],
  ['a band that leaves no cards', [360, 800, 24, 16, 700], { bandHeight: 476, height: 220 }],
] as const)('%s', (_, [width, height, top, bottom, band], expected) => {
  const frame = activityStackFrame(width, height, top, bottom, band);
  for (const [name, value] of Object.entries(expected)) {
    expect([name, frame[name as keyof typeof expected]]).toEqual([name, expect.closeTo(value, 3)]);
  }
});
