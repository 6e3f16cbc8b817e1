/** Escape and the browser's Back stand in for the back key. */
const listeners: Array<{ ask: () => boolean }> = [];

/** On the way from the entry beneath back to the page's own. */
let returning = false;

const askAll = () => listeners.toReversed().some((listener) => listener.ask());

function press(event: KeyboardEvent) {
  // A held key would close one layer after the other, and in an input method Escape has a meaning of its own.
  if (event.key !== 'Escape' || event.repeat || event.isComposing || event.defaultPrevented) return;
  if (askAll()) event.preventDefault();
}

/**
 * Back can only be heard while the page stands on an entry of its own in the history. That entry stays when the
 * last listener goes: taking it away is a navigation, which would race with whatever the person does next.
 */
function keepOwnEntry() {
  if (listeners.length === 0 || returning || history.state?.entry === 'own') return;
  // Browsers step over an entry that was added before the person has touched the page.
  if (navigator.userActivation?.hasBeenActive === false) return;
  history.replaceState({ entry: 'beneath' }, '');
  history.pushState({ entry: 'own' }, '');
}

function goneBack({ state }: PopStateEvent) {
  returning = false;
  if (state?.entry !== 'beneath') return;
  if (listeners.length === 0) return history.back();
  // Onto the same entry again: a new one, added without a touch, would be stepped over by the next Back.
  returning = true;
  history.forward();
  askAll();
}

export function watchBackKey(ask: () => boolean): () => void {
  const listener = { ask };
  listeners.push(listener);
  keepOwnEntry();
  return () => {
    const index = listeners.indexOf(listener);
    if (index >= 0) listeners.splice(index, 1);
  };
}

// In the capture phase: a text field stops its events from bubbling.
document.addEventListener('keydown', press, true);
for (const touch of ['click', 'keyup']) document.addEventListener(touch, keepOwnEntry, true);
addEventListener('popstate', goneBack);
