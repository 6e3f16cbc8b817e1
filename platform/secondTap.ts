import type { GestureResponderEvent } from 'react-native';

/** What Android itself takes for a double tap, in milliseconds and points. */
const SOON = 300;
const NEAR = 40;

let first: { timestamp: number; pageX: number; pageY: number } | undefined;

/** Whether a press is the second half of a double tap. Ask it once for every press. */
export function isSecondTap(event?: GestureResponderEvent): boolean {
  if (!event?.nativeEvent) return false;
  const { timestamp, pageX, pageY } = event.nativeEvent;
  const second =
    first !== undefined &&
    timestamp - first.timestamp < SOON &&
    Math.hypot(pageX - first.pageX, pageY - first.pageY) < NEAR;
  first = second ? undefined : { timestamp, pageX, pageY };
  return second;
}
