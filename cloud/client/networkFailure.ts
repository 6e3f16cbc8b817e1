import { isAuthError } from '@supabase/supabase-js';

/**
 * Turns errors of the sign-in into a network failure. They come when the session could not be checked or renewed, so
 * the server has refused nothing; the outbox would take them for a refusal, and mark all that waits in it.
 */
export async function orNetworkFailure<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    const { message } = (error ?? {}) as Partial<Error>;
    throw message === 'AUTH_TIMEOUT' || isAuthError(error) ? new Error('NETWORK_UNAVAILABLE') : error;
  }
}
