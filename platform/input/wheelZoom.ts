import type { View } from 'react-native';

/** Does nothing on a phone. In a browser, `wheelZoom.web.ts` calls `zoom` when somebody turns the mouse's wheel. */
export function watchWheelZoom(_view: View, _zoom: (factor: number) => void): () => void {
  return () => {};
}
