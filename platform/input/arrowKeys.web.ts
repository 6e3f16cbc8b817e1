import type { View } from 'react-native';

export function watchArrowKeys(press: (step: -1 | 1) => void, view?: View | null): () => void {
  const element = view as unknown as HTMLElement | null | undefined;
  const listener = (event: KeyboardEvent) => {
    const { key, defaultPrevented, altKey, ctrlKey, metaKey, shiftKey } = event;
    // The browser's own, and those of a field or of a choice among several.
    if (defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
    if (document.activeElement?.matches('textarea, input, [contenteditable=true]')) return;
    if (element?.closest('[inert]')) return;
    if (key === 'ArrowLeft') press(-1);
    if (key === 'ArrowRight') press(1);
  };
  addEventListener('keydown', listener);
  return () => removeEventListener('keydown', listener);
}
