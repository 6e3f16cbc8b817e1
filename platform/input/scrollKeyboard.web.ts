import type { FingerWatch } from './scrollKeyboard';

/**
 * In a browser, 'on-drag' would take the focus from the field at any scrolling, even when the
 * page scrolls to show that field.
 */
export const scrollDismissMode: 'on-drag' | 'none' = 'none';

export function watchFinger(watch: FingerWatch): () => void {
  const pointOf = ({ touches }: TouchEvent) => {
    const [finger] = touches;
    return finger && touches.length === 1 ? { x: finger.clientX, y: finger.clientY } : undefined;
  };
  const start = (event: TouchEvent) => {
    const point = pointOf(event);
    // A finger in the field itself moves the caret.
    if (point && event.target !== document.activeElement) watch.start(point);
  };
  const move = (event: TouchEvent) => watch.move(pointOf(event));
  const end = () => watch.end();
  document.addEventListener('touchstart', start, { passive: true });
  document.addEventListener('touchmove', move, { passive: true });
  document.addEventListener('touchend', end);
  document.addEventListener('touchcancel', end);
  return () => {
    document.removeEventListener('touchstart', start);
    document.removeEventListener('touchmove', move);
    document.removeEventListener('touchend', end);
    document.removeEventListener('touchcancel', end);
  };
}
