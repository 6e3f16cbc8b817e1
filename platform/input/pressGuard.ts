import type { GestureResponderEvent, NativeTouchEvent } from 'react-native';

/**
 * For so many milliseconds after a press, a control that has just appeared in the same place ignores presses. The
 * screen needs up to 300 of them to change, and a person needs 400 to see the new control and press it on purpose.
 */
export const SOON = 700;
/** How far apart the two halves of a double tap may be, in points. */
const NEAR = 24;

/**
 * What a browser reports in place of a touch. Its `timeStamp` is a touch's `timestamp`, and its `detail` is 0 if a key
 * or a screen reader has made the click.
 */
type Click = Partial<Pick<MouseEvent, 'timeStamp' | 'detail'>>;

type Press = { control: string; time: number; pageX: number; pageY: number };
let last: Press | undefined;

/**
 * Whether a press is meant for the control that it hits. The second tap of a double tap isn't, if the first one has
 * brought another control to this place.
 *
 * @param control a text that identifies the control and its present state, such as "microphone idle"
 */
export function isMeantPress(control: string, event?: GestureResponderEvent): boolean {
  const touch: (NativeTouchEvent & Click) | undefined = event?.nativeEvent;
  if (!touch || touch.detail === 0) return true;
  const { timeStamp = Number.NaN, timestamp: time = timeStamp, pageX, pageY } = touch;
  const again =
    last !== undefined &&
    time - last.time < SOON &&
    Math.hypot(pageX - last.pageX, pageY - last.pageY) < NEAR;
  if (again && control !== last?.control) return false;
  last = { control, time, pageX, pageY };
  return true;
}
