import { isAuthError } from '@supabase/supabase-js';

/**
 * Lets the outbox see an outage for what it is. A session that could not be checked or renewed fails with errors of
 * the sign-in. Nobody has judged what waits then; taken for a refusal, they would mark all of it.
 */
export async function orNetworkFailure<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    const { message } = (error ?? {}) as Partial<Error>;
    throw message === 'AUTH_TIMEOUT' || isAuthError(error) ? new Error('NETWORK_UNAVAILABLE') : error;
  }
}
