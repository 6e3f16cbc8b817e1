/** For browsers that lay their keyboard over the page instead of making the page shorter. */

const FIELDS = 'input, textarea, [contenteditable="true"]';
/** The space that `revealRegistrationForm` leaves above a field. */
const GAP = 12;

/** Brings the focused field up to the top of its form, where no keyboard covers it. It never scrolls back. */
export function revealRegistrationForm(scroller: HTMLElement, topInset: number): void {
  const field = scroller.ownerDocument.activeElement;
  if (!field?.matches(FIELDS) || !scroller.contains(field)) return;
  const below = field.getBoundingClientRect().top - scroller.getBoundingClientRect().top - topInset - GAP;
  const end = scroller.scrollHeight - scroller.clientHeight;
  scroller.scrollTop += Math.max(0, Math.min(below, end - scroller.scrollTop));
}

/** A bottom padding as a CSS length. While the keyboard is open it shrinks, down to 8 px. */
export const webKeyboardPadding = (bottom: number): string =>
  `max(8px, calc(${bottom}px - var(--app-keyboard-inset, 0px)))`;
