import type { View } from 'react-native';

export function watchArrowKeys(press: (step: -1 | 1) => void, view?: View | null): () => void {
  const element = view as unknown as HTMLElement | null | undefined;
  const listener = (event: KeyboardEvent) => {
    const { key, defaultPrevented, altKey, ctrlKey, metaKey, shiftKey } = event;
    // Leaves keys to others: to the browser's shortcuts, to a text field, or to a group of choices.
    if (defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
    if (document.activeElement?.matches('textarea, input, [contenteditable=true]')) return;
    if (element?.closest('[inert]')) return;
    if (key === 'ArrowLeft') press(-1);
    if (key === 'ArrowRight') press(1);
  };
  addEventListener('keydown', listener);
  return () => removeEventListener('keydown', listener);
}
