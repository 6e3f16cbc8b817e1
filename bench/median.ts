/**
 * Sorts a copy, so the caller's list keeps its order. An even count gives the upper middle value,
 * [4, 1, 3, 2] gives 3, and an empty list gives 0.
 */
export function median(times: readonly number[]): number {
  return [...times].sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0;
}
