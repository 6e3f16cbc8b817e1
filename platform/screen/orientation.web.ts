/** A browser lets no ordinary page decide how the screen is held. */
export const UPRIGHT = 0;

export async function readOrientationLock() {
  return UPRIGHT;
}

export async function lockOrientation() {}

/** A device with a mouse isn't turned, however low its window is. */
export const canBeTurned = () => !matchMedia('(pointer: fine)').matches;
