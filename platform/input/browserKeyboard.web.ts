import { TEXT_FIELDS } from './focusedField.web';

/** How many milliseconds the keyboard takes to close once a field has lost the focus. */
const LEAVING = 400;

/**
 * No browser says whether its keyboard is open. We take it for open while a text field has the focus
 * on a device without a mouse.
 */
function typing(): boolean {
  return matchMedia('(pointer: coarse)').matches && Boolean(document.activeElement?.matches(TEXT_FIELDS));
}

const listeners = new Set<() => void>();
let open = false;
let leaving: ReturnType<typeof setTimeout> | undefined;

function change(value: boolean) {
  if (open === value) return;
  open = value;
  for (const listener of listeners) listener();
}

function follow() {
  clearTimeout(leaving);
  if (typing()) change(true);
  else leaving = setTimeout(() => change(typing()), LEAVING);
}

export const browserKeyboard = {
  isOpen: () => open,
  watch: (listener: () => void) => {
    if (listeners.size === 0) {
      document.addEventListener('focusin', follow);
      document.addEventListener('focusout', follow);
    }
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      if (listeners.size > 0) return;
      document.removeEventListener('focusin', follow);
      document.removeEventListener('focusout', follow);
    };
  },
};
