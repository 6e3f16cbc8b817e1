import { useAnimatedStyle } from 'react-native-reanimated';
import { roomForControls } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

/**
 * The style for a form with controls floating over its end: while the keyboard is open, it ends above them. Android scrolls to
 * the field in which somebody writes, but knows nothing of what lies over it, and would leave it behind the buttons.
 *
 * @param height of the controls, with the edge in which the form fades out
 */
export function useRoomForControls(height: number) {
  const keyboard = useKeyboardFrame()?.keyboard;
  return useAnimatedStyle(
    () => ({ marginBottom: roomForControls(keyboard ? keyboard.get() : 0, height) }),
    [keyboard, height],
  );
}
