import { useEffect } from 'react';
import { keyboard } from '@/platform/input/keyboard';
import { scrollDismissMode, watchFinger } from '@/platform/input/scrollKeyboard';
import { useLatest } from '@/platform/running/useLatest';
import { createKeyboardDrag } from './keyboardDrag';

/**
 * Closes the keyboard when somebody drags the content. On a phone the scroll view does this, with the returned value as
 * its `keyboardDismissMode`. In a browser, this hook does it.
 */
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
