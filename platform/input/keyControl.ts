import { AccessibilityInfo, type ScrollView, TextInput, type View, type ViewProps } from 'react-native';

// What a browser needs to be used with a keyboard and a mouse. A phone has it by itself, or has no use for it.

/**
 * Has radio buttons, tabs and switches answer to Space and the arrow keys, and shows what has the focus once
 * somebody uses Tab. Call it once.
 */
export function installKeyControl(): void {}

/**
 * For a radio group in which the arrow keys choose. In other groups they only move the focus, since a choice may
 * close the page or send something.
 */
export const chosenByArrows: ViewProps = {};

/**
 * For a slider, or anything else that a finger moves. People who use a screen reader or the arrow keys of a keyboard
 * move it by these steps.
 */
export const movedBySteps = (steps: readonly Step[], take: (name: string) => void): ViewProps => ({
  accessibilityActions: steps,
  onAccessibilityAction: ({ nativeEvent }) => take(nativeEvent.actionName),
});

/** A screen reader has gestures for "increment" and "decrement", and offers all other steps in a menu. */
export type Step = { name: string; label: string };

/** Whether the person goes from one control to the next by the Tab key. Only a browser can tell. */
export const goesByTab = (): boolean => false;

/**
 * Whether the Tab key stops at a control. A phone gets no `tabIndex`: with -1, a screen reader
 * couldn't press the control.
 */
export const tabStop = (_stops: boolean): ViewProps => ({});

/** For what lies under something else and stays mounted: neither a screen reader nor the Tab key gets there. */
export const outOfReach = (covered: boolean): ViewProps => (covered ? { 'aria-hidden': true } : {});

/** For a layer that is drawn over its parent, without a window of its own: Tab goes round inside it. */
export const keepsTab: ViewProps = {};

/**
 * For a radio group that scrolls: each notch of the mouse's wheel chooses the next row, until the returned function is
 * called. A touchpad scrolls the rows as usual, and `scrolls` is called then.
 */
export function chooseByNotches(_group: ScrollView, _scrolls: () => void): () => void {
  return () => {};
}

/** Brings the focus to the heading of a page that has just come, unless a field there has taken it. */
export function focusHeading(page: View): void {
  const heading = firstText(page as unknown as Element);
  if (heading) moveFocus(heading as unknown as View);
}

/** Moves the focus of keyboard and screen reader to a view, unless somebody is typing. */
export function moveFocus(view: View): void {
  if (!TextInput.State.currentlyFocusedInput()) AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
}

type Element = { tagName?: string; children?: ArrayLike<Element> };

/** Finds a page's first text, which is its heading. The view around it takes no focus. */
function firstText(element: Element): Element | undefined {
  if (element.tagName === 'RN:Paragraph') return element;
  for (const child of Array.from(element.children ?? [])) {
    const found = firstText(child);
    if (found) return found;
  }
  return undefined;
}
