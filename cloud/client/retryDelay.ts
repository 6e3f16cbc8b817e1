const LONGEST = 30_000;

/**
 * A random time between a half and the whole of the given one (jitter). When the server comes back, all phones notice
 * in the same second, and must not all call it at once.
 */
export const scattered = (milliseconds: number): number => milliseconds * (0.5 + Math.random() / 2);

/** Exponential backoff: up to 1 s before the first retry (number 0), then twice as long each time, at most 30 s. */
export function retryDelay(attempt: number): number {
  return scattered(Math.min(LONGEST, 1000 * 2 ** Math.min(attempt, 5)));
}

export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, milliseconds);
  });
