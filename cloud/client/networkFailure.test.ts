import { orNetworkFailure } from './networkFailure';

test.each([
  [new Error('AUTH_TIMEOUT'), 'NETWORK_UNAVAILABLE'],
  [Object.assign(new Error('{}'), { name: 'AuthRetryableFetchError', status: 0 }), 'NETWORK_UNAVAILABLE'],
  [new Error('STALE_ACTION'), 'STALE_ACTION'],
])('%s reads as %s', async (error, code) => {
  await expect(orNetworkFailure(Promise.reject(error))).rejects.toThrow(code);
});
