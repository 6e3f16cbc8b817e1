import type { ReactNode } from 'react';
import { useSharedValue } from 'react-native-reanimated';

export function KeyboardTracker({ children }: { children: ReactNode }) {
  return <>{children}</>;
}

/** A browser makes room for its keyboard by itself. */
export function useKeyboardHeight() {
  return useSharedValue(0);
}
