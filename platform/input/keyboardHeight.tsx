import type { ReactNode } from 'react';
import { KeyboardProvider, useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller';
import { type SharedValue, useDerivedValue } from 'react-native-reanimated';

/** Has to stand around all that uses `useKeyboardHeight`, so it stands around the whole application. */
export function KeyboardTracker({ children }: { children: ReactNode }) {
  return (
    <KeyboardProvider statusBarTranslucent navigationBarTranslucent>
      {children}
    </KeyboardProvider>
  );
}

/** How far the keyboard reaches up from the bottom of the screen, frame by frame. */
export function useKeyboardHeight(): Readonly<SharedValue<number>> {
  const { height } = useReanimatedKeyboardAnimation();
  return useDerivedValue(() => -height.get());
}
