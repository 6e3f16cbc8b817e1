import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';

let asked = 0;

/**
 * Keeps the screen from timing out, until the returned function is called. With the screen Android ends what the
 * application plays and records.
 */
export function keepAwake(): () => void {
  asked += 1;
  const tag = `kerno-${asked}`;
  // Without a window there is no screen to keep on, and some browsers can't.
  const awake = activateKeepAwakeAsync(tag).catch(() => {});
  return () => void awake.then(() => deactivateKeepAwake(tag)).catch(() => {});
}
