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

/** Of these, something before the server may have refused the one request, for its content or size. */
const aboutOne = [400, 403, 413];

/** What an answer comes to that has no reason of our own service's. With most statuses nobody is served, and that passes. */
export const unexplained = (status: number) =>
  aboutOne.includes(status) ? 'REQUEST_FAILED' : 'NETWORK_UNAVAILABLE';
