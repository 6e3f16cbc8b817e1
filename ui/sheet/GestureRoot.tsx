import type { ReactNode } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { noteTouch } from '@/ui/motion/useAtRest';

/** Gestures work only inside one of these, and every window needs its own. */
export function GestureRoot({ children }: { children: ReactNode }) {
  return (
    <GestureHandlerRootView onStartShouldSetResponderCapture={noteTouch} style={{ flex: 1 }}>
      {children}
    </GestureHandlerRootView>
  );
}
