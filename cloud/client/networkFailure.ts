/**
 * Lets the outbox see an outage for what it is. Without a connection an expired session cannot be renewed, and
 * that fails with errors of the sign-in; taken for a refusal, they would mark everything that waits.
 */
export async function orNetworkFailure<Result>(work: Promise<Result>): Promise<Result> {
  try {
    return await work;
  } catch (error) {
    const { message, name } = (error ?? {}) as Partial<Error>;
    const unreached = message === 'AUTH_TIMEOUT' || name === 'AuthRetryableFetchError';
    throw unreached ? new Error('NETWORK_UNAVAILABLE') : error;
  }
}
