import type { GestureResponderEvent } from 'react-native';

/** How long a control has to stand still before it takes a press. */
const STILL = 400;
/** Until then a second press may be the other half of a double tap. What comes later is no answer to the first one. */
const DOUBLE = 700;
/** How far apart the two halves of a double tap may be, in each direction. */
const NEAR = 24;
/** On a busy page the answer to a press takes longer: no more than this counts of the time between two frames. */
const FRAME = 50;
/** A finger that goes further than this drags. */
const SLOP = 10;

const CONTROLS = 'a, button, input, textarea, iframe, [role=button], [tabindex]';
const STATES = ['aria-checked', 'aria-selected', 'aria-pressed', 'aria-expanded', 'aria-disabled'];

type Seen = { control: Element | null; meaning: string; x: number; y: number };
type Press = {
  x: number;
  y: number;
  target: Element | null;
  seen: Seen;
  changed?: number;
  lifted?: number;
  /** For how long the answer has been waited for since, by the page's own pace. */
  watched: number;
};

/**
 * Whether somebody who presses there at this time means what the first press has hit. It goes by when the finger came
 * down: a busy page hears of it later, and hears late of a double tap too.
 */
const isUnmeant = ({ changed, lifted }: Press, time: number) =>
  changed !== undefined && lifted !== undefined && (time - lifted < DOUBLE || time - changed < STILL);

const shield = () => {
  const element = document.createElement('div');
  element.style.cssText = `position: fixed; z-index: 2147483647; width: ${2 * NEAR}px; height: ${2 * NEAR}px;
    display: none; touch-action: manipulation`;
  return element;
};

/**
 * People tap twice, and the second tap lands on whatever the first has brought. So the place of a press is watched for
 * a moment. While a control that has come there, or means something else by now, has not stood still for long, a
 * shield lies over the place. Everywhere else the next press counts at once.
 */
export function installPressGuard() {
  const cover = shield();
  let press: Press | undefined;
  let frame = 0;
  let lifting: ReturnType<typeof setTimeout> | undefined;
  /** The end of the last press, whose click may be still to come. */
  let up: Event | undefined;
  /** What the press that is under way has hit: something that slid past between two frames, or an outdated shield. */
  let hit: 'sliding' | 'outdated' | undefined;

  const see = (x: number, y: number): Seen => {
    // To ask for all layers and leave out the shield takes several times as long, and this is asked in every frame.
    cover.style.pointerEvents = 'none';
    const top = document.elementFromPoint(x, y);
    cover.style.pointerEvents = 'auto';
    const found = top?.closest(CONTROLS);
    // The window that an open sheet stands in takes the focus too.
    const control = found && found.parentElement !== document.body ? found : null;
    const { left = 0, top: upper = 0 } = control?.getBoundingClientRect() ?? {};
    const name = control?.getAttribute('aria-label') ?? control?.textContent;
    const meaning = [name, ...STATES.map((state) => control?.getAttribute(state))].join();
    return { control, meaning, x: left, y: upper };
  };

  const look = (now = performance.now()) => {
    if (!press) return;
    const { x, y, seen: before, target, lifted, watched } = press;
    if (watched < DOUBLE) {
      press.seen = see(x, y);
      if (differ(before, press.seen, target)) press.changed = now;
    }
    const { control } = press.seen;
    const waits = isUnmeant(press, now);
    cover.style.display = waits && control && control.ariaDisabled !== 'true' ? 'block' : 'none';
    if (lifted !== undefined && !waits && watched >= DOUBLE) forget();
  };
  const watch = (last: number) => (time: number) => {
    if (press?.lifted !== undefined) press.watched += Math.min(time - last, FRAME);
    look();
    if (press) frame = requestAnimationFrame(watch(time));
  };
  const forget = () => {
    press = undefined;
    up = undefined;
    cover.style.display = 'none';
    cancelAnimationFrame(frame);
    clearTimeout(lifting);
  };
  /** Not before the click, which would hit the shield. */
  const lift = ({ timeStamp }: Event) => {
    clearTimeout(lifting);
    up = undefined;
    if (!press || press.lifted !== undefined) return;
    press.lifted = timeStamp;
  };

  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    react: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, react, { capture: true, passive: true });
  listen('pointerdown', ({ clientX: x, clientY: y, target, isPrimary, timeStamp }) => {
    if (!isPrimary) return;
    hit = undefined;
    // There will be no click any more: what was pressed went away under the finger.
    if (up) lift(up);
    if (target === cover) {
      // A busy page hasn't come to taking it away.
      if (!press || isUnmeant(press, timeStamp)) return;
      hit = 'outdated';
      return forget();
    }
    const near = press && Math.abs(x - press.x) < NEAR && Math.abs(y - press.y) < NEAR;
    if (near && press?.lifted !== undefined) {
      // The page may have changed since the last frame.
      look(timeStamp);
      if (cover.style.display === 'block') {
        hit = 'sliding';
        return;
      }
    }
    forget();
    const seen = see(x, y);
    press = { x, y, target: seen.control, seen, watched: 0 };
    cover.style.left = `${x - NEAR}px`;
    cover.style.top = `${y - NEAR}px`;
    frame = requestAnimationFrame(watch(performance.now()));
  });
  listen('pointermove', ({ clientX, clientY }) => {
    if (press && press.lifted === undefined && Math.hypot(clientX - press.x, clientY - press.y) > SLOP)
      forget();
  });
  listen('pointercancel', forget);
  listen('pointerup', (event) => {
    // A control that is held has no click.
    up = event;
    lifting = setTimeout(lift, 100, event);
  });
  listen('click', lift);

  const drop = (event: Event) => {
    // The keyboard clicks without a pointer.
    if (hit !== 'sliding' || (event instanceof PointerEvent && event.pointerId < 0)) return;
    event.stopPropagation();
    if (event instanceof MouseEvent) event.preventDefault();
  };
  for (const type of ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'click'])
    addEventListener(type, drop, { capture: true });
  // A list can still be scrolled.
  for (const type of ['touchstart', 'touchmove', 'touchend'])
    addEventListener(type, drop, { capture: true, passive: true });
  listen('click', (event) => {
    // A mouse has pressed the shield and let go of what lay under it. A finger's click looks for its target by itself.
    if (hit !== 'outdated' || event.target !== document.documentElement) return;
    const below = document.elementFromPoint(event.clientX, event.clientY);
    below?.dispatchEvent(new MouseEvent('click', event));
  });

  // The field that has the focus keeps it, and its keyboard.
  cover.addEventListener('mousedown', (event) => event.preventDefault());
  cover.addEventListener('wheel', forget, { passive: true });
  // An open sheet shuts off all that stands beside it in the body.
  document.documentElement.append(cover);
}

/** The control that was pressed may give way, as long as it stays under the finger. */
function differ(before: Seen, now: Seen, target: Element | null): boolean {
  if (now.control !== before.control || now.meaning !== before.meaning) return true;
  return now.control !== target && Math.hypot(now.x - before.x, now.y - before.y) >= 1;
}

/** What is not meant doesn't get past the shield. */
export const isMeantPress = (_control: string, _event?: GestureResponderEvent) => true;
