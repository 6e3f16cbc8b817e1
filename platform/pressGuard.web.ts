import type { GestureResponderEvent } from 'react-native';

/** How long a control has to stand still before it takes a press. */
const STILL = 400;
/** Until then a second press may be the other half of a double tap. What comes later is no answer to the first one. */
const DOUBLE = 700;
/** How far apart the two halves of a double tap may be, in each direction. */
const NEAR = 24;
/** More than this passes between two frames only while the page is busy, and taps wait as well. */
const FRAME = 50;
/** A finger that goes further than this drags. */
const SLOP = 10;

const CONTROLS = 'a, button, input, textarea, iframe, [role=button], [tabindex]';
const STATES = ['aria-checked', 'aria-selected', 'aria-pressed', 'aria-expanded', 'aria-disabled'];

type Seen = { control: Element | null; meaning: string; x: number; y: number };
type Press = { x: number; y: number; target: Element | null; seen: Seen; changed?: number; lifted?: number };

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
  /** Goes on from frame to frame. */
  let now = 0;
  let lifting: ReturnType<typeof setTimeout> | undefined;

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

  const look = () => {
    if (!press) return;
    const { x, y, seen: before, target, lifted = now } = press;
    const mayBeDouble = now - lifted < DOUBLE;
    if (mayBeDouble) {
      press.seen = see(x, y);
      if (differ(before, press.seen, target)) press.changed = now;
    }
    const { seen, changed } = press;
    const waits = changed !== undefined && (mayBeDouble || now - changed < STILL);
    const covers = waits && seen.control !== null && seen.control.ariaDisabled !== 'true';
    cover.style.display = covers && press.lifted !== undefined ? 'block' : 'none';
    if (!waits && !mayBeDouble) forget();
  };
  // React changes the page before the next press can come, and what moves does so from frame to frame.
  const changes = new MutationObserver(look);
  const watch = (last: number) => (time: number) => {
    now += Math.min(time - last, FRAME);
    look();
    if (press) frame = requestAnimationFrame(watch(time));
  };
  const forget = () => {
    press = undefined;
    cover.style.display = 'none';
    changes.disconnect();
    cancelAnimationFrame(frame);
    clearTimeout(lifting);
  };
  /** Not before the click, which would hit the shield. */
  const lift = () => {
    clearTimeout(lifting);
    if (!press || press.lifted !== undefined) return;
    press.lifted = now;
    look();
  };

  const listen = <Type extends keyof WindowEventMap>(
    type: Type,
    react: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, react, { capture: true, passive: true });
  listen('pointerdown', ({ clientX: x, clientY: y, target, isPrimary }) => {
    if (target === cover || !isPrimary) return;
    forget();
    const seen = see(x, y);
    press = { x, y, target: seen.control, seen };
    cover.style.left = `${x - NEAR}px`;
    cover.style.top = `${y - NEAR}px`;
    changes.observe(document.body, {
      subtree: true,
      childList: true,
      characterData: true,
      attributeFilter: ['aria-label', ...STATES],
    });
    frame = requestAnimationFrame(watch(performance.now()));
  });
  listen('pointermove', ({ clientX, clientY }) => {
    if (press && press.lifted === undefined && Math.hypot(clientX - press.x, clientY - press.y) > SLOP)
      forget();
  });
  listen('pointercancel', forget);
  listen('pointerup', () => {
    // A control that is held has no click.
    lifting = setTimeout(lift, 100);
  });
  listen('click', lift);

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
