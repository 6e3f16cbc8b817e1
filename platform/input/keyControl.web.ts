import type { KeyboardEvent as ReactKeyboardEvent } from 'react';
import type { ScrollView, View, ViewProps } from 'react-native';
import { TEXT_FIELDS } from './focusedField.web';
import { keepFocusInPlace } from './focusReturn.web';
import type { Step } from './keyControl';
import { SOON } from './pressGuard';

export type { Step };

/** These are plain boxes with a role, so the browser itself handles no keys for them. */
const CHOICES = '[role=radio], [role=tab], [role=checkbox], [role=switch]';
/** The controls that Space presses. On anything else Space scrolls the page, for as long as it is held. */
const PRESSED_BY_SPACE = `button, [role=menuitem], ${CHOICES}`;
const ENABLED = ':not([aria-disabled=true])';
const steps: Record<string, number> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/**
 * A control with `movedBySteps` has some named actions, such as "left" or "increment". A key calls the first action of
 * its list that the control has. So ArrowLeft moves a photo to the left, and rewinds a recording, which has only
 * "increment" and "decrement".
 */
const movements: Record<string, string[]> = {
  ArrowLeft: ['left', 'decrement'],
  ArrowRight: ['right', 'increment'],
  ArrowUp: ['up', 'increment'],
  ArrowDown: ['down', 'decrement'],
  '+': ['increment'],
  '=': ['increment'],
  '-': ['decrement'],
};

/** In pixels. A wheel event of less comes from a touchpad, which scrolls finely enough by itself. */
const FINE = 40;
/** How many pixels one notch of a wheel scrolls, roughly. In a quick turn, one event stands for several notches. */
const NOTCH = 120;

/** In a browser a view is the element itself. */
const elementOf = (view: View | ScrollView) => view as unknown as HTMLElement;
const chosenIn = (group: Element) => group.querySelector<HTMLElement>('[aria-checked=true]');

function neighbour(group: Element, from: HTMLElement | null, step: number): HTMLElement | undefined {
  const choices = [...group.querySelectorAll<HTMLElement>(`:is(${CHOICES})${ENABLED}`)];
  if (!from) return undefined;
  const next = choices[Math.min(choices.length - 1, Math.max(0, choices.indexOf(from) + step))];
  return next === from ? undefined : next;
}

function moveOn(choice: HTMLElement, step: number) {
  const group = choice.closest('[role=radiogroup], [role=tablist]');
  if (!group) return;
  if (!group.matches('[data-arrows=choose]')) return neighbour(group, choice, step)?.focus();
  const next = neighbour(group, chosenIn(group) ?? choice, step);
  // The wheels for dates and times scroll to the chosen row themselves. If the browser scrolled there first, they would
  // take that for a turn by hand.
  next?.focus({ preventScroll: true });
  next?.click();
}

const canBeReached = (element: HTMLElement) => !element.closest('[inert]') && element.offsetParent !== null;

/** A focus trap: where Tab would leave the topmost layer with `keepsTab`, the focus goes to that layer's other end. */
function keepTab(event: KeyboardEvent) {
  const layer = [...document.querySelectorAll<HTMLElement>('[data-tab=kept]')].findLast(canBeReached);
  if (!layer) return;
  const stops = [...layer.querySelectorAll<HTMLElement>('*')].filter(
    (element) => element.tabIndex >= 0 && !element.matches(':disabled') && canBeReached(element),
  );
  if (event.shiftKey) stops.reverse();
  const focus = document.activeElement;
  if (stops.slice(0, -1).some((stop) => stop === focus)) return;
  event.preventDefault();
  stops[0]?.focus();
}

/** The control that Enter or Space has pressed last. Undefined once the person has used another key or the pointer. */
let pressed: { control: Element; meaning: string; time: number } | undefined;

const meaningOf = ({
  ariaLabel,
  textContent,
  ariaChecked,
  ariaPressed,
  ariaSelected,
  ariaExpanded,
}: Element) => [ariaLabel ?? textContent, ariaChecked, ariaPressed, ariaSelected, ariaExpanded].join();

/**
 * Whether Enter or Space is meant for the control that has the focus. A key that is held presses only once. And a press
 * may move the focus, such as from «Удалить» to the button that confirms it: a second stroke right after the first
 * isn't meant for that button. For fingers there is `isMeantPress`.
 */
function isMeantStroke({ key, repeat, target, timeStamp: time }: KeyboardEvent): boolean {
  if (!(target instanceof Element) || target.matches(TEXT_FIELDS)) return true;
  if (key === ' ' && !target.matches(PRESSED_BY_SPACE)) return true;
  if (repeat) return false;
  const [last, meaning] = [pressed, meaningOf(target)];
  if (last && time - last.time < SOON && (last.control !== target || last.meaning !== meaning)) return false;
  pressed = { control: target, meaning, time };
  return true;
}

function press(event: KeyboardEvent) {
  const { key, target } = event;
  // While this is set, the styles in `public/index.html` draw a ring around what has the focus.
  if (key === 'Tab') document.documentElement.dataset.tabbing = '';
  if (key !== 'Enter' && key !== ' ') pressed = undefined;
  else if (!isMeantStroke(event)) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  if (event.altKey || event.ctrlKey || event.metaKey) return;
  if (key === 'Tab') return keepTab(event);
  if (!(target instanceof HTMLElement) || !target.matches(`div:is(${CHOICES})`)) return;
  const step = steps[key];
  if (!step && key !== ' ') return;
  event.preventDefault();
  if (step) moveOn(target, step);
  else target.click();
}

export function installKeyControl(): void {
  keepFocusInPlace();
  addEventListener('keydown', press, true);
  const point = () => {
    pressed = undefined;
    delete document.documentElement.dataset.tabbing;
  };
  addEventListener('pointerdown', point, true);
}

export const chosenByArrows = { dataSet: { arrows: 'choose' } } as ViewProps;

export const movedBySteps = (steps: readonly Step[], take: (name: string) => void) =>
  ({
    tabIndex: 0,
    onKeyDown(event: ReactKeyboardEvent) {
      if (event.altKey || event.ctrlKey || event.metaKey) return;
      const movement = movements[event.key]?.find((name) => steps.some((step) => step.name === name));
      if (!movement) return;
      event.preventDefault();
      take(movement);
    },
  }) as ViewProps;

export const goesByTab = () => document.documentElement.dataset.tabbing !== undefined;

export const tabStop = (stops: boolean): ViewProps => ({ tabIndex: stops ? 0 : -1 });

export const outOfReach = (covered: boolean) =>
  (covered ? { 'aria-hidden': true, inert: true } : {}) as ViewProps;

export const keepsTab = { dataSet: { tab: 'kept' } } as ViewProps;

export function chooseByNotches(list: ScrollView, scrolls: () => void): () => void {
  const group = elementOf(list);
  const turn = (event: WheelEvent) => {
    const { deltaY, deltaMode, ctrlKey } = event;
    if (ctrlKey) return;
    if (deltaMode === WheelEvent.DOM_DELTA_PIXEL && Math.abs(deltaY) < FINE) return scrolls();
    event.preventDefault();
    const notches = Math.max(1, Math.round(Math.abs(deltaY) / NOTCH));
    neighbour(group, chosenIn(group), Math.sign(deltaY) * notches)?.click();
  };
  group.addEventListener('wheel', turn, { passive: false });
  return () => group.removeEventListener('wheel', turn);
}

export function focusHeading(view: View): void {
  const page = elementOf(view);
  if (page.contains(document.activeElement) && document.activeElement?.matches(TEXT_FIELDS)) return;
  const heading = page.querySelector<HTMLElement>('[role=heading]');
  if (heading) takeFocus(heading);
}

export function moveFocus(view: View): void {
  if (!document.activeElement?.matches(TEXT_FIELDS)) takeFocus(elementOf(view));
}

function takeFocus(element: HTMLElement) {
  if (!element.hasAttribute('tabindex')) element.tabIndex = -1;
  element.focus({ preventScroll: true });
}
