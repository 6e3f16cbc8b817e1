import type { GestureResponderEvent } from 'react-native';

/** A change of the screen takes up to 300 milliseconds, and then whatever it brings has to stand still for 400. */
const SOON = 700;
/** How far apart the two halves of a double tap may be, in points. */
const NEAR = 24;

type Press = { control: string; timestamp: number; pageX: number; pageY: number };
let last: Press | undefined;

/** A browser watches the whole page. A phone can't, so that there each control asks for itself. */
export function installPressGuard() {}

/**
 * Whether a press is meant for the control that it hits. The second half of a double tap isn't, if something else has
 * taken the place of what the first one hit.
 *
 * @param control names it and what it does at present
 */
export function isMeantPress(control: string, event?: GestureResponderEvent): boolean {
  if (!event?.nativeEvent) return true;
  const { timestamp, pageX, pageY } = event.nativeEvent;
  const again =
    last !== undefined &&
    timestamp - last.timestamp < SOON &&
    Math.hypot(pageX - last.pageX, pageY - last.pageY) < NEAR;
  if (again && control !== last?.control) return false;
  last = { control, timestamp, pageX, pageY };
  return true;
}
