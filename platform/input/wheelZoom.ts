import type { View } from 'react-native';

/** Tells by how much somebody zooms without fingers, until the returned function is called. Phones have no wheel. */
export function watchWheelZoom(_view: View, _zoom: (factor: number) => void): () => void {
  return () => {};
}
