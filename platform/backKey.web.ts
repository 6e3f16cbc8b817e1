/** Escape stands in for the back key. */
const listeners: Array<{ ask: () => boolean }> = [];

function press(event: KeyboardEvent) {
  // A held key would close one layer after the other, and in an input method Escape has a meaning of its own.
  if (event.key !== 'Escape' || event.repeat || event.isComposing || event.defaultPrevented) return;
  if (listeners.toReversed().some((listener) => listener.ask())) event.preventDefault();
}

export function watchBackKey(ask: () => boolean): () => void {
  const listener = { ask };
  // On the way down: a text field keeps what it hears from everything around it.
  if (listeners.length === 0) document.addEventListener('keydown', press, true);
  listeners.push(listener);
  return () => {
    const index = listeners.indexOf(listener);
    if (index >= 0) listeners.splice(index, 1);
    if (listeners.length === 0) document.removeEventListener('keydown', press, true);
  };
}
