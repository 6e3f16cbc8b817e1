/** The value, held between two bounds. */
export function within(value: number, lowest: number, highest: number): number {
  'worklet';
  return Math.min(highest, Math.max(lowest, value));
}
