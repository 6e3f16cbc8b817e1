import { useAnimatedStyle } from 'react-native-reanimated';
import { overlap, roomForControls } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

/**
 * The style for a form with controls floating over its end: while the keyboard is open, the form ends above them.
 * Android scrolls to the field in which somebody writes, but doesn't know of the controls, and would leave the field
 * behind them.
 *
 * @param height of the controls
 * @param fade the edge above them in which the form fades out
 * @param room from the form's header to the end of the screen
 */
export function useRoomForControls(height: number, fade = 0, room = 0) {
  const keyboard = useKeyboardFrame()?.keyboard;
  return useAnimatedStyle(
    () => ({ marginBottom: roomForControls(keyboard ? keyboard.get() : 0, height, fade, room) }),
    [keyboard, height, fade, room],
  );
}

/**
 * The style for a form whose `KeyboardFrame` makes no room for the keyboard. The form ends above the keyboard, which
 * covers the controls below the form.
 */
export function useRoomForKeyboard(needed: boolean) {
  const frame = useKeyboardFrame();
  return useAnimatedStyle(
    () => ({ marginBottom: frame && needed ? overlap(frame.keyboard.get(), frame.gap.get()) : 0 }),
    [frame, needed],
  );
}
