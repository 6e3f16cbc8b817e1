import type { View } from 'react-native';

/**
 * Calls `press` with -1 for the arrow key to the left and with 1 for the one to the right, until the returned function
 * is called. Does nothing while something covers the view. Phones have no such keys.
 */
export function watchArrowKeys(_press: (step: -1 | 1) => void, _view?: View | null): () => void {
  return () => {};
}
