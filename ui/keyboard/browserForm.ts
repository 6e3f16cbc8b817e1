/** For a page in a browser that lays its keyboard over the page instead of making the page shorter. */

const FIELDS = 'input, textarea, [contenteditable="true"]';
/** Between the top inset and a field that has been brought up. */
const GAP = 12;

/** Brings the focused field up to the top of its form, where no keyboard covers it. It never scrolls back. */
export function revealRegistrationForm(scroller: HTMLElement, topInset: number): void {
  const field = scroller.ownerDocument.activeElement;
  if (!field?.matches(FIELDS) || !scroller.contains(field)) return;
  const below = field.getBoundingClientRect().top - scroller.getBoundingClientRect().top - topInset - GAP;
  const end = scroller.scrollHeight - scroller.clientHeight;
  scroller.scrollTop += Math.max(0, Math.min(below, end - scroller.scrollTop));
}

/** A bottom padding that gives way to the keyboard, as a style length. */
export const webKeyboardPadding = (bottom: number): string =>
  `max(8px, calc(${bottom}px - var(--app-keyboard-inset, 0px)))`;
