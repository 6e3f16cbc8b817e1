import { useLayoutEffect } from 'react';
import { TEXT_FIELDS } from './focusedField.web';

/**
 * For how long `giveFocusBack` tries. What lay under a layer can't take the focus at once: React has to enable it
 * first, or a sheet has to slide out.
 */
const PATIENCE = 1000;
/** Code that brings a new page or card focuses it within this time, so `keepFocusInPlace` waits that long. */
const OTHERS_FIRST = 60;
/** A sheet or window that comes over the page takes the focus itself within this time. */
const ARRIVED_BY = 500;
const ANSWERED_BY = 5000;
/** After `ANSWERED_BY`: how often to check whether a disabled control works again. */
const SELDOM = 500;

const STOPS = '[tabindex="0"], a[href], button, input, textarea';

const isCovered = (element: Element) => element.closest('[inert]') !== null;
/** Whether nothing has the focus. What is covered doesn't count: the browser takes the focus from it a little later. */
const isFree = () => {
  const focus = document.activeElement;
  return !focus || focus === document.body || isCovered(focus);
};

/**
 * Whether the person uses a finger. Then a field with the focus brings up the keyboard on the screen,
 * which must not happen by itself.
 */
let byFinger = false;
const wouldType = (element: Element) => byFinger && element.matches(TEXT_FIELDS);

export const focusOn = (element: Element | null | undefined) =>
  element instanceof HTMLElement && !wouldType(element) && element.focus({ preventScroll: true });

const isSeen = (element: Element) =>
  element.isConnected && element.checkVisibility({ visibilityProperty: true });
const canTakeFocus = (element: Element) =>
  isSeen(element) && !element.matches(':disabled, [aria-disabled=true]') && !isCovered(element);

/** Where each node lay that was taken out of the page: its parent, and the node before it. */
const places = new WeakMap<Node, { parent: Node; after: Node | null }>();

/**
 * The control that Tab would reach next from where an element is, or was when it was taken out. If none
 * follows, the last one before it.
 */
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
  // If the element is still there and only switched off, the focus goes back no further than to its neighbours.
  const neighbours = element instanceof Element && isSeen(element) ? element.parentElement : layer;
  return stops.find(follows) ?? stops.findLast((stop) => neighbours?.contains(stop));
}

/**
 * When the control with the focus is deleted, covered or switched off, this moves the focus to the next control in that
 * place. Otherwise the next press of Tab would lead to the top of the page. Call it once.
 */
export function keepFocusInPlace(): void {
  /** What had the focus last. Undefined once the person has clicked beside all controls. */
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
  /**
   * For how many milliseconds the focus waits for `element` before it moves to another control: a button may be
   * disabled only until the server has answered.
   */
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
  // Only a press beside all controls forgets `last`. A press on a control may disable that control, and the focus then
  // has to move to the next one.
  addEventListener('mousedown', leave, true);
  // Not every browser sends this event for an element that is taken out of the page. The observer below finds those.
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

/**
 * After a layer has closed, gives the focus back to `before`, the element that had it when the layer opened, unless
 * something else has it by now. `otherwise` gives an element for the case that `before` and all near it are gone.
 */
export function giveFocusBack(before: Element | null, otherwise: () => Element | undefined) {
  const end = performance.now() + PATIENCE;
  const attempt = () => {
    if (isFree()) focusOn(before);
    if (!isFree()) return;
    // If `before` was in a window that has closed as well, there is nothing to do here. This function is also called
    // for that window, and gives the focus back to the control that has opened it.
    if (before && places.get(before.getRootNode())?.parent === document.body) return;
    const isLost =
      before === document.body || !before?.isConnected || wouldType(before) || performance.now() > end;
    if (isLost) focusOn((before && before !== document.body && stopNear(before)) || otherwise());
    else setTimeout(attempt, 50);
  };
  // The first attempt waits until the observer in `keepFocusInPlace` has noted in `places` what was taken out of the
  // page together with the layer.
  setTimeout(attempt);
}

/** For a layer that isn't a window of its own. When it closes, the focus returns to what had it at the opening. */
export function useFocusReturn(open = true): void {
  useLayoutEffect(() => {
    if (!open) return;
    const before = document.activeElement;
    return () => giveFocusBack(before, () => undefined);
  }, [open]);
}
