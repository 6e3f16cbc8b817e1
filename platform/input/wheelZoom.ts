import type { View } from 'react-native';

/** Calls `zoom` when somebody zooms by a mouse's wheel or a touchpad, until the returned function is called. */
export function watchWheelZoom(_view: View, _zoom: (factor: number) => void): () => void {
  return () => {};
}
