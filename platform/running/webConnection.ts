import { addNetworkStateListener, getNetworkStateAsync, NetworkStateType } from 'expo-network';

let cutOff = false;

/** Whether the phone knows that it has no network: then nothing that it sends leaves it. */
export const isCutOff = () => cutOff;

/**
 * Calls `resume` when the phone has found a network again, or one of another kind. Android also reports every change of
 * the signal's strength. Those are left out, since `resume` breaks off a request for the pair's state that is under
 * way, and begins again.
 */
export function watchWebConnectionRecovery(resume: () => void, offline: () => void = () => {}): () => void {
  let known: NetworkStateType | undefined;
  getNetworkStateAsync().then(
    ({ type }) => {
      known ??= type;
      cutOff = known === NetworkStateType.NONE;
    },
    () => {},
  );
  const watch = addNetworkStateListener(({ isConnected, type }) => {
    const before = known;
    known = isConnected ? type : NetworkStateType.NONE;
    cutOff = isConnected === false;
    if (!isConnected) offline();
    else if (before !== undefined && before !== known) resume();
  });
  return () => watch.remove();
}
