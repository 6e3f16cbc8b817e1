import * as ScreenOrientation from 'expo-screen-orientation';

/** A way of holding the phone that the screen may be locked to, by the system's own number. */
export type OrientationLock = number;

export const UPRIGHT: OrientationLock = ScreenOrientation.OrientationLock.PORTRAIT_UP;

export async function readOrientationLock(): Promise<OrientationLock> {
  const { DEFAULT, OTHER, UNKNOWN } = ScreenOrientation.OrientationLock;
  const current = await ScreenOrientation.getOrientationLockAsync();
  // Those two have no name by which they could be set again.
  return current === OTHER || current === UNKNOWN ? DEFAULT : current;
}

export function lockOrientation(lock: OrientationLock): Promise<void> {
  return ScreenOrientation.lockAsync(lock);
}

/** Whether it makes sense to ask somebody to turn what they look at. */
export const canBeTurned = () => true;
