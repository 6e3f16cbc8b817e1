/*
 * Runs `isDrawable` on strokes with and without a prefix before the `|`. The last row puts 500,000
 * spaces before a stray letter, which matching has to refuse without costly backtracking.
 */
import { isDrawable } from './strokes';

test.each([
  ['#30302E|M 12.3 56.8 l 0.1 0.1', true],
  ['#FF3C35|M -1.5 0.0 Q 0.0 0.0 5.0 0.0 Q 10.0 0.0 10.0 5.0 L 10.0 10.0', true],
  ['#412329|M0 0H320V300H0Z', true],
  ['M160 230C40 150 80 50 160 110', true],
  ['#30302E|', true],
  ['#30302E|L 1 1', false],
  ['#30302E|M 1', false],
  ['#30302E|M 1 1 Q 2 2', false],
  ['#30302E|M NaN 1', false],
  ['#30302E|M 1e99 1', false],
  [`#30302E|M ${'9'.repeat(40)} 1`, false],
  ['#30302E|M 1 1|x', false],
  [`#30302E|M 1 1${' '.repeat(500_000)}x`, false],
])('whether a phone can draw %.60s: %s', (stroke, drawable) => {
  expect(isDrawable(stroke)).toBe(drawable);
});
