import type { View } from 'react-native';

/** A browser reports the pinch of a touchpad as a turn of the wheel with `ctrlKey`. */
export function watchWheelZoom(view: View, zoom: (factor: number) => void): () => void {
  const element = view as unknown as HTMLElement;
  const turn = (event: WheelEvent) => {
    event.preventDefault();
    zoom(Math.exp(-event.deltaY * (event.ctrlKey ? 0.01 : 0.002)));
  };
  element.addEventListener('wheel', turn, { passive: false });
  return () => element.removeEventListener('wheel', turn);
}
