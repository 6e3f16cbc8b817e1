/*
 * Measures where the focused text field lies in a scroll view, and tells a listener when something
 * inside that view takes the focus.
 */
import type { ScrollView } from 'react-native';
import type { FieldPlace } from './focusedField';

export type { FieldPlace };

/**
 * Checkboxes and sliders are inputs too, but nobody types in them.
 */
export const TEXT_FIELDS = 'textarea, input:not([type=checkbox], [type=range]), [contenteditable=true]';

/** In a browser the scroll view is the element itself. */
const elementOf = (scrollView: ScrollView) => scrollView as unknown as HTMLElement;

export function focusedField(scrollView: ScrollView): FieldPlace | null {
  const scroller = elementOf(scrollView);
  const field = document.activeElement;
  if (!field?.matches(TEXT_FIELDS) || !scroller.contains(field)) return null;
  const area = scroller.getBoundingClientRect();
  const { top, height } = field.getBoundingClientRect();
  return {
    areaTop: area.top,
    areaBottom: area.bottom,
    top,
    height,
    scrollBy: (distance) => scroller.scrollBy({ top: distance }),
  };
}

export function watchFieldFocus(scrollView: ScrollView, listener: () => void): () => void {
  const scroller = elementOf(scrollView);
  // Unlike `focus`, `focusin` bubbles, so one listener here covers all fields inside. Buttons set
  // it off too; `focusedField` then gives null.
  scroller.addEventListener('focusin', listener);
  return () => scroller.removeEventListener('focusin', listener);
}
