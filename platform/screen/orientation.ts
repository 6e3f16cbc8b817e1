import * as ScreenOrientation from 'expo-screen-orientation';

/** A way of holding the phone that the screen may be locked to, by the system's own number. */
export type OrientationLock = number;

export const UPRIGHT: OrientationLock = ScreenOrientation.OrientationLock.PORTRAIT_UP;

export async function readOrientationLock(): Promise<OrientationLock> {
  const { DEFAULT, OTHER, UNKNOWN } = ScreenOrientation.OrientationLock;
  const current = await ScreenOrientation.getOrientationLockAsync();
  // These two can be read, but not set again.
  return current === OTHER || current === UNKNOWN ? DEFAULT : current;
}

export function lockOrientation(lock: OrientationLock): Promise<void> {
  return ScreenOrientation.lockAsync(lock);
}

/** Whether it makes sense to ask somebody to turn their device. On a phone it always does. */
export const canBeTurned = () => true;
