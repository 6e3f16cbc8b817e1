import { useState, useSyncExternalStore } from 'react';
import { type ScaledSize, useWindowDimensions } from 'react-native';
import { browserKeyboard } from '@/platform/input/browserKeyboard';

/** Whether the keyboard of a phone's browser has made the window lower. Always false in the Android application. */
export function useWebKeyboard(): boolean {
  return useSyncExternalStore(browserKeyboard.watch, browserKeyboard.isOpen, browserKeyboard.isOpen);
}

/** The height of the window without a keyboard. While one is open, that is `previous`, unless the phone was turned. */
export function activityViewportHeight(
  previous: number,
  current: number,
  keyboardOpen: boolean,
  widthChanged = false,
): number {
  return keyboardOpen && !widthChanged ? previous : current;
}

/** The size that activity screens lay themselves out for: that of the window as it is without a keyboard. */
export function useActivityViewport(): ScaledSize {
  const window = useWindowDimensions();
  const keyboardOpen = useWebKeyboard();
  const [previous, setPrevious] = useState({ width: window.width, height: window.height });
  const turned = previous.width !== window.width;
  const height = activityViewportHeight(previous.height, window.height, keyboardOpen, turned);
  if (turned || height !== previous.height) setPrevious({ width: window.width, height });
  return { ...window, height };
}
