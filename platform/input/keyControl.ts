import { AccessibilityInfo, type ScrollView, TextInput, type View, type ViewProps } from 'react-native';

// What a browser needs to be used with a keyboard and a mouse. A phone has it by itself, or has no use for it.

/** Has every choice answer to Space and the arrows, and the fields show their focus after Tab. Call it once. */
export function installKeyControl(): void {}

/** For a radio group in which the arrows choose. Elsewhere they only move on, since choosing may close or send. */
export const chosenByArrows: ViewProps = {};

/**
 * For a slider, and whatever else is moved with the finger: what a screen reader does in place of that, and a keyboard by
 * its arrows.
 */
export const movedBySteps = (steps: readonly Step[], take: (name: string) => void): ViewProps => ({
  accessibilityActions: steps,
  onAccessibilityAction: ({ nativeEvent }) => take(nativeEvent.actionName),
});

/** "increment" and "decrement" have gestures of their own, the others stand in a menu. */
export type Step = { name: string; label: string };

/** Whether somebody goes from one control to the next by Tab. */
export const goesByTab = (): boolean => false;

/** Whether Tab stops at a control. A phone would take its press from a screen reader along with that. */
export const tabStop = (_stops: boolean): ViewProps => ({});

/** For what lies under something else and stays mounted: neither a screen reader nor the Tab key gets there. */
export const outOfReach = (covered: boolean): ViewProps => (covered ? { 'aria-hidden': true } : {});

/** For a layer that is drawn over its parent, without a window of its own: Tab goes round inside it. */
export const keepsTab: ViewProps = {};

/**
 * Has a notch of the mouse's wheel choose the next row of a radio group, until the returned function is called. A touchpad
 * scrolls by itself: `scrolls` is told of it.
 */
export function chooseByNotches(_group: ScrollView, _scrolls: () => void): () => void {
  return () => {};
}

/** Brings the focus to the heading of a page that has just come, unless a field there has taken it. */
export function focusHeading(page: View): void {
  const heading = firstText(page as unknown as Element);
  if (heading) moveFocus(heading as unknown as View);
}

/** Goes on here by keyboard and screen reader, unless somebody is typing. */
export function moveFocus(view: View): void {
  if (!TextInput.State.currentlyFocusedInput()) AccessibilityInfo.sendAccessibilityEvent(view, 'focus');
}

/** What the phone lets one see of the views on the screen. */
type Element = { tagName?: string; children?: ArrayLike<Element> };

/** A page begins with its heading. The view around it takes no focus, since it only groups others. */
function firstText(element: Element): Element | undefined {
  if (element.tagName === 'RN:Paragraph') return element;
  for (const child of Array.from(element.children ?? [])) {
    const found = firstText(child);
    if (found) return found;
  }
  return undefined;
}
