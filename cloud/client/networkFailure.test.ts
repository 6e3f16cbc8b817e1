/*
 * Checks that errors of the sign-in, known by their message or their class, turn into a network
 * failure, while another error keeps its code.
 */
import { AuthApiError, AuthRetryableFetchError } from '@supabase/supabase-js';
import { orNetworkFailure } from './networkFailure';

test.each([
  [new Error('AUTH_TIMEOUT'), 'NETWORK_UNAVAILABLE'],
  [new AuthRetryableFetchError('{}', 0), 'NETWORK_UNAVAILABLE'],
  [new AuthApiError('Slow', 429, 'over_request_rate_limit'), 'NETWORK_UNAVAILABLE'],
  [new Error('STALE_ACTION'), 'STALE_ACTION'],
])('%s reads as %s', async (error, code) => {
  await expect(orNetworkFailure(Promise.reject(error))).rejects.toThrow(code);
});
