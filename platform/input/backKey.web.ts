/** Called for Escape and for the browser's Back, which stand in for a phone's back key. */
const listeners: Array<{ ask: () => boolean }> = [];

/** True from `history.forward()` in `goneBack` until the browser has arrived there. */
let returning = false;

const askAll = () => listeners.toReversed().some((listener) => listener.ask());

function press(event: KeyboardEvent) {
  // A held key would close one layer after the other, and in an input method Escape has a meaning of its own.
  if (event.key !== 'Escape' || event.repeat || event.isComposing || event.defaultPrevented) return;
  if (askAll()) event.preventDefault();
}

/**
 * A page hears of the browser's Back only while it stands on a history entry that it has added itself, so this
 * adds one. The entry stays when the last listener goes: taking it away is a navigation, which would race with
 * whatever the person does next.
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
  // Goes forward to the page's own history entry again, so that the page also hears of the next Back. Adding a new
  // entry instead doesn't help: browsers step over one that is added without a touch of the person.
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
