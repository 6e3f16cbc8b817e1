import { getConnInfo } from '@hono/node-server/conninfo';
import type { Context } from 'hono';
import type { Database } from '@/server/functions/services';
import { countTry, uncountTry } from '@/server/functions/tries';
import { SignInProblem } from './problems';

/** How many wrong guesses are allowed within `period` milliseconds. Guesses with the same `subject` count together. */
export type GuessLimit = { subject: string; limit: number; period: number };

/**
 * Runs an attempt at something that could be guessed, such as a password. It fails by throwing, and only then
 * counts against the limits.
 */
export async function guess<Result>(
  database: Database,
  now: number,
  limits: GuessLimit[],
  attempt: () => Promise<Result>,
): Promise<Result> {
  // The attempt is counted before it is made. Otherwise many attempts at once would get past the limit.
  for (const { subject, limit, period } of limits) {
    if (await countTry(database, subject, { limit, period, now })) continue;
    throw new SignInProblem(429, 'over_request_rate_limit', 'Too many wrong attempts');
  }
  const result = await attempt();
  for (const { subject } of limits) await uncountTry(database, subject);
  return result;
}

/**
 * Stops somebody who tries one account after the other from one network address. The limit is high, since many people
 * may share an address.
 */
export const wrongFrom = (c: Context): GuessLimit => ({
  subject: `wrong from ${placeOf(c)}`,
  limit: 1000,
  period: 60 * 60 * 1000,
});

export const placeOf = (c: Context) => getConnInfo(c).remote.address;
