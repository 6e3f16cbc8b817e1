import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

let asked = 0;

/**
 * Keeps the screen from timing out, until the returned function is called. When the screen goes off, Android ends what
 * the application plays and records.
 */
export function keepAwake(): () => void {
  asked += 1;
  const tag = `kerno-${asked}`;
  // This fails where the application has no window at the moment, and in browsers that can't do it.
  const awake = activateKeepAwakeAsync(tag).catch(() => {});
  return () => void awake.then(() => deactivateKeepAwake(tag)).catch(() => {});
}
