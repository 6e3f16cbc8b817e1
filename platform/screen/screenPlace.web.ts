/*
 * In a browser, places count from the window's upper left corner.
 */
import type { View } from 'react-native';
import type { OnPlace } from './screenPlace';

export function measureOnScreen(view: View, tell: OnPlace): void {
  view.measureInWindow(tell);
}
