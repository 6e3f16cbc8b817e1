import { useAnimatedStyle } from 'react-native-reanimated';
import { overlap, roomForControls } from './following';
import { useKeyboardFrame } from './KeyboardFrame';

/**
 * The style for a form with controls floating over its end: while the keyboard is open, it ends above them. Android scrolls to
 * the field in which somebody writes, but knows nothing of what lies over it, and would leave it behind the buttons.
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

/** The style for a form whose frame makes no room for the keyboard: it ends above that. Its controls stay behind it. */
export function useRoomForKeyboard(needed: boolean) {
  const frame = useKeyboardFrame();
  return useAnimatedStyle(
    () => ({ marginBottom: frame && needed ? overlap(frame.keyboard.get(), frame.gap.get()) : 0 }),
    [frame, needed],
  );
}
