import type { ScrollView } from 'react-native';

/** Whether a text field lies there, in which a mouse may be selecting. Fingers select in another way. */
export function isOnField(_x: number, _y: number): boolean {
  'worklet';
  return false;
}

/** Takes back the press that a drag began with. A phone does so by itself. */
export function dropPress() {}

/** The same, for a pointer that is being lifted. */
export function dropClick() {}

/**
 * Leaves to the application what a finger does that moves down while the content is at its top, until the
 * returned function is called. Only a browser would scroll then.
 */
export function takeDownwardTouches(_scrollView: ScrollView): () => void {
  return () => {};
}
