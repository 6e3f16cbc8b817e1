import { addNetworkStateListener } from 'expo-network';

/** Calls `resume` when the phone has found a network again, or another one. */
export function watchWebConnectionRecovery(resume: () => void, offline: () => void = () => {}): () => void {
  const watch = addNetworkStateListener(({ isConnected }) => (isConnected ? resume() : offline()));
  return () => watch.remove();
}
