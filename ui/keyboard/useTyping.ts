import { useSyncExternalStore } from 'react';
import { keyboard, watchKeyboard } from '@/platform/input/keyboard';
import { useWebKeyboard } from '@/ui/viewport/activityViewport';

/** Whether the on-screen keyboard is open, in the Android application or in the browser of a phone. */
export function useTyping(): boolean {
  const inBrowser = useWebKeyboard();
  const onPhone = useSyncExternalStore(watchKeyboard, keyboard.isVisible);
  return onPhone || inBrowser;
}
