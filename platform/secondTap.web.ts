import type { GestureResponderEvent } from 'react-native';

/** A browser counts the clicks itself, at the pace that the person has set. */
export function isSecondTap(event?: GestureResponderEvent): boolean {
  return event?.nativeEvent instanceof MouseEvent && event.nativeEvent.detail === 2;
}
