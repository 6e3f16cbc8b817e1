import { useEffect, useRef } from 'react';
import { keyboard } from '@/platform/keyboard';
import { scrollDismissMode, watchFinger } from '@/platform/scrollKeyboard';
import { createKeyboardDrag } from './keyboardDrag';

/** For `keyboardDismissMode`: dragging the content puts the keyboard away. */
export function useWebScrollKeyboard(onDismiss?: () => void) {
  const latest = useRef(onDismiss);
  useEffect(() => {
    latest.current = onDismiss;
  });
  useEffect(() => {
    const drag = createKeyboardDrag(() => {
      latest.current?.();
      keyboard.dismiss();
    });
    return watchFinger(drag);
  }, []);
  return scrollDismissMode;
}
