import { isAuthError } from '@supabase/supabase-js';

/**
 * Turns errors of the sign-in, which come when the session could not be checked or renewed, into a network failure.
 * Otherwise the outbox would take them for a refusal of the action that it sends.
 */
export async function orNetworkFailure<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    const { message } = (error ?? {}) as Partial<Error>;
    throw message === 'AUTH_TIMEOUT' || isAuthError(error) ? new Error('NETWORK_UNAVAILABLE') : error;
  }
}

/** With these statuses, a proxy before the server may have refused just this request, for its content or size. */
const aboutOne = [400, 403, 413];

/**
 * The error for a failed request whose answer has no code of our own server. Most statuses mean that nobody is served
 * for a while. That counts as a network failure, so that the request is sent again later.
 */
export const unexplained = (status: number) =>
  aboutOne.includes(status) ? 'REQUEST_FAILED' : 'NETWORK_UNAVAILABLE';
