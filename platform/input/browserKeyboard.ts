/**
 * A phone's browser makes the whole window lower while its keyboard is open. This tells whether that is so now,
 * and calls the listener when it changes. The application itself always keeps its height.
 */
export const browserKeyboard = {
  isOpen: (): boolean => false,
  watch:
    (_listener: () => void): (() => void) =>
    () => {},
};
