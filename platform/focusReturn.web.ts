import { useLayoutEffect } from 'react';
import { TEXT_FIELDS } from './focusedField.web';

/** What lies under a layer can't take the focus at once: React has to enable it first, or a sheet has to slide out. */
const PATIENCE = 1000;
/** Whoever brings a new page or card gives it the focus within this time. */
const OTHERS_FIRST = 60;
const ANSWERED_BY = 5000;

const STOPS = '[tabindex="0"], a[href], button, input, textarea';

const isFree = () => !document.activeElement || document.activeElement === document.body;

export const focusOn = (element: Element | null | undefined) =>
  element instanceof HTMLElement && element.focus({ preventScroll: true });

const isSeen = (element: Element) =>
  element.isConnected && element.checkVisibility({ visibilityProperty: true });
const canTakeFocus = (element: Element) =>
  isSeen(element) && !element.matches(':disabled, [aria-disabled=true]') && !element.closest('[inert]');

/** Where everything lay that has been taken out of the page, together with what it held. */
const places = new WeakMap<Node, { parent: Node; after: Node | null }>();

/** What Tab would come to next from where an element is or was, or else before. */
function stopNear(element: Node): HTMLElement | undefined {
  const root = element.getRootNode();
  const place = root === document ? { parent: element, after: element } : places.get(root);
  if (!place) return undefined;
  const { parent, after } = place;
  if (!parent.isConnected) return stopNear(parent);
  const from = after?.isConnected ? after : parent;
  const follows = (stop: Node) =>
    Boolean(from.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING) && !after?.contains(stop);
  // Only who types by a keyboard of its own wants a field: on a phone it would bring up the system's.
  const typing = document.documentElement.dataset.tabbing !== undefined;
  const layer = (from instanceof Element ? from : from.parentElement)?.closest('[data-tab=kept]') ?? document;
  const stops = [...layer.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) => stop.tabIndex >= 0 && canTakeFocus(stop) && (typing || !stop.matches(TEXT_FIELDS)),
  );
  return stops.find(follows) ?? stops.at(-1);
}

/**
 * What has the focus may vanish or be switched off: a message that is deleted, a button that has done its work. Then it
 * goes on with what comes next there, and not at the top of the page. Call it once.
 */
export function keepFocusInPlace(): void {
  let last: Element | undefined;
  let timer: ReturnType<typeof setTimeout>;
  /** A button that waits for the server is only switched off for a while. */
  const waitFor = (element: Element, end: number) => {
    if (!isFree()) return;
    if (canTakeFocus(element)) focusOn(element);
    else if (!element.isConnected || performance.now() > end) focusOn(stopNear(element));
    else timer = setTimeout(waitFor, OTHERS_FIRST, element, end);
  };
  const look = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      // Otherwise the person has left it.
      if (last && !canTakeFocus(last)) waitFor(last, performance.now() + (isSeen(last) ? ANSWERED_BY : 0));
    }, OTHERS_FIRST);
  };
  addEventListener('focusin', ({ target }) => {
    last = target instanceof Element ? target : undefined;
  });
  // Not every browser says so of what is taken out of the page.
  addEventListener('focusout', look);
  new MutationObserver((changes) => {
    for (const { target, removedNodes, previousSibling } of changes) {
      for (const node of removedNodes) places.set(node, { parent: target, after: previousSibling });
    }
    if (last && !last.isConnected && isFree()) look();
  }).observe(document.body, { childList: true, subtree: true });
}

/** Once a layer has gone and the focus with it, it goes back to where it was before, unless somebody else takes it. */
export function giveFocusBack(before: Element | null, otherwise: () => Element | undefined) {
  const end = performance.now() + PATIENCE;
  const attempt = () => {
    if (isFree()) focusOn(before);
    if (!isFree()) return;
    const isLost = before === document.body || !before?.isConnected || performance.now() > end;
    if (isLost) focusOn((before && before !== document.body && stopNear(before)) || otherwise());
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
