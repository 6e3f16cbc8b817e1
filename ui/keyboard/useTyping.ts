import { useSyncExternalStore } from 'react';
import { keyboard, watchKeyboard } from '@/platform/input/keyboard';
import { useWebKeyboard } from '@/ui/viewport/activityViewport';

/** Whether a keyboard lies over the screen, that of the phone or that of its browser. */
export function useTyping(): boolean {
  const inBrowser = useWebKeyboard();
  const onPhone = useSyncExternalStore(watchKeyboard, keyboard.isVisible);
  return onPhone || inBrowser;
}
