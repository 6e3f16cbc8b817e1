import { useEffect } from 'react';
import { keyboard } from '@/platform/input/keyboard';
import { scrollDismissMode, watchFinger } from '@/platform/input/scrollKeyboard';
import { useLatest } from '@/platform/running/useLatest';
import { createKeyboardDrag } from './keyboardDrag';

/** For `keyboardDismissMode`: dragging the content puts the keyboard away. */
export function useWebScrollKeyboard(onDismiss?: () => void) {
  const dismissed = useLatest(() => onDismiss?.());
  useEffect(() => {
    const drag = createKeyboardDrag(() => {
      dismissed();
      keyboard.dismiss();
    });
    return watchFinger(drag);
  }, [dismissed]);
  return scrollDismissMode;
}
