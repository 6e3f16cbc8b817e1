/**
 * Whether the keyboard on the screen is open in a phone's browser, which makes the whole window lower for
 * it. `watch` calls the listener when that changes. The Android application always keeps its height, so
 * here the answer is always false.
 */
export const browserKeyboard = {
  isOpen: (): boolean => false,
  watch:
    (_listener: () => void): (() => void) =>
    () => {},
};
