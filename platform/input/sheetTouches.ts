import type { ScrollView } from 'react-native';

/**
 * Whether there is a text field at this place of the screen. With a mouse, a drag there selects text, and must not move
 * the sheet. On a phone, only a long press selects text.
 */
export function isOnField(_x: number, _y: number): boolean {
  'worklet';
  return false;
}

/**
 * Keeps a browser from pressing the control on which a drag has begun, once the pointer is
 * lifted. A phone does so by itself.
 */
export function dropPress() {}

/** The same for a pointer that is being lifted at this moment. */
export function dropClick() {}

/**
 * While the content of a sheet is at its top, a finger that moves down drags the sheet. This keeps a browser from
 * scrolling then, until the returned function is called. A phone doesn't need it.
 */
export function takeDownwardTouches(_scrollView: ScrollView): () => void {
  return () => {};
}
