import type { View } from 'react-native';

/**
 * Tells of the keys to the left (-1) and to the right (1) until the returned function is called, but not while something
 * lies over the view. Phones have none.
 */
export function watchArrowKeys(_press: (step: -1 | 1) => void, _view?: View | null): () => void {
  return () => {};
}
