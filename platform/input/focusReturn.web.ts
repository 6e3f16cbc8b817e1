import { useLayoutEffect } from 'react';
import { TEXT_FIELDS } from './focusedField.web';

/** What lies under a layer can't take the focus at once: React has to enable it first, or a sheet has to slide out. */
const PATIENCE = 1000;
/** Whoever brings a new page or card gives it the focus within this time. */
const OTHERS_FIRST = 60;
/** What comes over a page takes the focus itself once it has come to rest. */
const ARRIVED_BY = 500;
const ANSWERED_BY = 5000;
/** How often it is looked whether a longer wait is over, such as that for the other's turn. */
const SELDOM = 500;

const STOPS = '[tabindex="0"], a[href], button, input, textarea';

const isCovered = (element: Element) => element.closest('[inert]') !== null;
/** Whether nobody has the focus. The browser takes it from what is covered only a little later. */
const isFree = () => {
  const focus = document.activeElement;
  return !focus || focus === document.body || isCovered(focus);
};

/** Whoever uses a finger sees the system's keyboard come up with a field, and it must not do so by itself. */
let byFinger = false;
const wouldType = (element: Element) => byFinger && element.matches(TEXT_FIELDS);

export const focusOn = (element: Element | null | undefined) =>
  element instanceof HTMLElement && !wouldType(element) && element.focus({ preventScroll: true });

const isSeen = (element: Element) =>
  element.isConnected && element.checkVisibility({ visibilityProperty: true });
const canTakeFocus = (element: Element) =>
  isSeen(element) && !element.matches(':disabled, [aria-disabled=true]') && !isCovered(element);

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
  const layer = (from instanceof Element ? from : from.parentElement)?.closest('[data-tab=kept]') ?? document;
  const stops = [...layer.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) => stop.tabIndex >= 0 && canTakeFocus(stop) && !wouldType(stop),
  );
  // Whoever waits beside something that is only switched off is led back no further than to its neighbours.
  const neighbours = element instanceof Element && isSeen(element) ? element.parentElement : layer;
  return stops.find(follows) ?? stops.findLast((stop) => neighbours?.contains(stop));
}

/**
 * What has the focus may vanish, or be covered or switched off: a message that is deleted, a button that has done its
 * work. Then it goes on with what comes next there, and not at the top of the page. Call it once.
 */
export function keepFocusInPlace(): void {
  /** Nothing once the person has left it. */
  let last: Element | undefined;
  let timer: ReturnType<typeof setTimeout>;
  const waitFor = (element: Element, end: number) => {
    if (!isFree()) return;
    const late = !element.isConnected || performance.now() > end;
    const next = canTakeFocus(element) ? element : late && stopNear(element);
    if (next) focusOn(next);
    else if (element.isConnected) {
      timer = setTimeout(waitFor, late ? SELDOM : OTHERS_FIRST, element, end);
    }
  };
  /** A button that waits for the server is only switched off for a while. */
  const patienceFor = (element: Element) => {
    if (!isSeen(element)) return 0;
    return isCovered(element) ? ARRIVED_BY : ANSWERED_BY;
  };
  const look = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (last && !canTakeFocus(last)) waitFor(last, performance.now() + patienceFor(last));
    }, OTHERS_FIRST);
  };
  addEventListener('focusin', ({ target }) => {
    last = target instanceof Element ? target : undefined;
  });
  const leave = ({ target }: MouseEvent) => {
    if (target instanceof Element && !target.closest(`${STOPS}, [tabindex]`)) last = undefined;
  };
  // A press beside all controls. One on a control may switch it off at once, as a screen reader's does.
  addEventListener('mousedown', leave, true);
  // Not every browser says so of what is taken out of the page.
  addEventListener('focusout', look);
  new MutationObserver((changes) => {
    for (const { target, removedNodes, previousSibling } of changes) {
      for (const node of removedNodes) places.set(node, { parent: target, after: previousSibling });
    }
    if (last && !last.isConnected && isFree()) look();
  }).observe(document.body, { childList: true, subtree: true });
  const notice = (event: PointerEvent | KeyboardEvent) => {
    if (event instanceof PointerEvent) byFinger = event.pointerType === 'touch';
    else if (event.key === 'Tab') byFinger = false;
  };
  for (const type of ['pointerdown', 'keydown'] as const) addEventListener(type, notice, true);
}

/** Once a layer has gone and the focus with it, it goes back to where it was before, unless somebody else takes it. */
export function giveFocusBack(before: Element | null, otherwise: () => Element | undefined) {
  const end = performance.now() + PATIENCE;
  const attempt = () => {
    if (isFree()) focusOn(before);
    if (!isFree()) return;
    // That was in a window which has closed as well, and gives the focus back to where it was opened itself.
    if (before && places.get(before.getRootNode())?.parent === document.body) return;
    const isLost =
      before === document.body || !before?.isConnected || wouldType(before) || performance.now() > end;
    if (isLost) focusOn((before && before !== document.body && stopNear(before)) || otherwise());
    else setTimeout(attempt, 50);
  };
  // By then it is noted where everything lay that has gone together with the layer.
  setTimeout(attempt);
}

/** For a layer without a window of its own: whoever closes it goes on where they opened it. */
export function useFocusReturn(open = true): void {
  useLayoutEffect(() => {
    if (!open) return;
    const before = document.activeElement;
    return () => giveFocusBack(before, () => undefined);
  }, [open]);
}
