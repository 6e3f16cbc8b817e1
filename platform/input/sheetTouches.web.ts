import type { ScrollView } from 'react-native';

export function isOnField(x: number, y: number): boolean {
  const field = 'textarea, input:not([type=checkbox]), [contenteditable=true]';
  return document.elementFromPoint(x, y)?.closest(field) != null;
}

function drop(event: Event) {
  event.stopPropagation();
  event.preventDefault();
}

export function dropClick() {
  addEventListener('click', drop, { capture: true });
  setTimeout(() => removeEventListener('click', drop, { capture: true }));
}

export function dropPress() {
  // The click follows right after the pointer has been lifted.
  addEventListener('click', drop, { capture: true });
  const end = () => setTimeout(() => removeEventListener('click', drop, { capture: true }));
  addEventListener('pointerup', end, { capture: true, once: true });
  addEventListener('pointercancel', end, { capture: true, once: true });
}

export function takeDownwardTouches(scrollView: ScrollView): () => void {
  const scroller = scrollView as unknown as HTMLElement;
  const content = scroller.firstElementChild as HTMLElement;
  // The browser reads `touchAction` when a finger comes down, so it has to be right before that.
  const allow = () => {
    content.style.touchAction = scroller.scrollTop <= 1 ? 'pan-x pan-down pinch-zoom' : 'auto';
  };
  allow();
  scroller.addEventListener('scroll', allow, { passive: true });
  return () => {
    scroller.removeEventListener('scroll', allow);
    content.style.touchAction = '';
  };
}
