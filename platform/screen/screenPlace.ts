import type { View } from 'react-native';

export type OnPlace = (x: number, y: number, width: number, height: number) => void;

/**
 * Tells where a view lies, from the upper left corner of the screen. Android's `measureInWindow` counts from below
 * the status bar, though the application is drawn under it.
 */
export function measureOnScreen(view: View, tell: OnPlace): void {
  view.measure((_x, _y, width, height, pageX, pageY) => tell(pageX, pageY, width, height));
}
