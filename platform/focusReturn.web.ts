import { useLayoutEffect } from 'react';

/** What lies under a layer can't take the focus at once: React has to enable it first, or a sheet has to slide out. */
const PATIENCE = 1000;

export const focusOn = (element: Element | null | undefined) =>
  element instanceof HTMLElement && element.focus({ preventScroll: true });

/** Once a layer has gone and the focus with it, it goes back to where it was before, unless somebody else takes it. */
export function giveFocusBack(before: Element | null, otherwise: () => Element | undefined) {
  const end = performance.now() + PATIENCE;
  const isFree = () => document.activeElement === document.body;
  const attempt = () => {
    if (isFree()) focusOn(before);
    if (!isFree()) return;
    const isLost = before === document.body || !before?.isConnected || performance.now() > end;
    if (isLost) focusOn(otherwise());
    else setTimeout(attempt, 50);
  };
  queueMicrotask(attempt);
}

/** For a layer without a window of its own: whoever closes it goes on where they opened it. */
export function useFocusReturn(): void {
  useLayoutEffect(() => {
    const before = document.activeElement;
    return () => giveFocusBack(before, () => undefined);
  }, []);
}
