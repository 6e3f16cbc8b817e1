const LONGEST = 30_000;

/** How long to wait before the retry with this number, counted from 0: 1 s, then twice as long each time. */
export function retryDelay(attempt: number): number {
  return Math.min(LONGEST, 1000 * 2 ** Math.min(attempt, 5));
}
