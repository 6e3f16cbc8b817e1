/** A browser lets no ordinary page decide how the screen is held. */
export const UPRIGHT = 0;

export async function readOrientationLock() {
  return UPRIGHT;
}

export async function lockOrientation() {}

/** Where there is a mouse there is nothing to turn, however low the window is. */
export const canBeTurned = () => !matchMedia('(pointer: fine)').matches;
