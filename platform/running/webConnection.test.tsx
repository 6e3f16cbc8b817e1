/*
 * Plays one series of network reports to the watcher, after a first answer that either names a
 * network or says there is none. The calls are written down in order, so that a missing or
 * needless one shows.
 */
import { addNetworkStateListener, getNetworkStateAsync, NetworkStateType } from 'expo-network';
import { isCutOff, watchWebConnectionRecovery } from './webConnection';

const { WIFI, CELLULAR, NONE } = NetworkStateType;

test.each([
  ['with a network', WIFI, 'resume offline resume'],
  ['without one', NONE, 'resume resume offline resume'],
])('only a network that was gone or is another resumes, for who begins %s', async (_, type, expected) => {
  jest.mocked(getNetworkStateAsync).mockResolvedValueOnce({ type });
  const calls: string[] = [];
  watchWebConnectionRecovery(
    () => calls.push('resume'),
    () => calls.push('offline'),
  );
  // Lets the first answer arrive before any report, as `known` would otherwise still be undefined
  // and the first report could not count as a change.
  await null;
  const tell = jest.mocked(addNetworkStateListener).mock.lastCall?.[0];
  for (const next of [WIFI, WIFI, CELLULAR, CELLULAR, NONE, CELLULAR]) {
    tell?.({ type: next, isConnected: next !== NONE });
    expect(isCutOff()).toBe(next === NONE);
  }
  expect(calls.join(' ')).toBe(expected);
});
