import type { View } from 'react-native';

/** The pinch of a touchpad comes as a wheel too. */
export function watchWheelZoom(view: View, zoom: (factor: number) => void): () => void {
  const element = view as unknown as HTMLElement;
  const turn = (event: WheelEvent) => {
    event.preventDefault();
    zoom(Math.exp(-event.deltaY * (event.ctrlKey ? 0.01 : 0.002)));
  };
  element.addEventListener('wheel', turn, { passive: false });
  return () => element.removeEventListener('wheel', turn);
}
