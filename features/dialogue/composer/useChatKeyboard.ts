import { useRef, useSyncExternalStore } from 'react';
import type { View } from 'react-native';
import { keyboard, watchKeyboard } from '@/platform/input/keyboard';

const watchNothing = () => () => {};
const nothing = () => {};

/**
 * Whether the keyboard is open. `KeyboardFrame` makes room for it, so the dialogue itself doesn't: `bottom` is always
 * 0, and `onLayout` does nothing.
 */
export function useChatKeyboard(active: boolean) {
  const host = useRef<View>(null);
  const visible = useSyncExternalStore(
    active ? watchKeyboard : watchNothing,
    () => active && keyboard.isVisible(),
  );
  return { host, keyboard: { visible, bottom: 0 }, onLayout: nothing };
}
