import { setTimeout as pause } from 'node:timers/promises';
import { act, screen, within } from '@testing-library/react-native';
import { State } from 'react-native-gesture-handler';
import { fireGestureHandler, getByGestureTestId } from 'react-native-gesture-handler/jest-utils';
import { createSystem, type Element, liesIn } from './system';

type Role = Parameters<typeof screen.getByRole>[0];
type Wanted = { name: Name; selected?: boolean };
type Name = string | RegExp;

export type Phone = ReturnType<typeof holdPhone>;

/** How long one step may take. That is far more than it needs, since other tests share the machine. */
const PATIENCE = 60_000;

/**
 * Has the testing library find hidden elements too: it counts a whole window as hidden when the tab that has opened
 * the window is hidden. Whether a person sees an element is decided by `shows`.
 */
const all = { includeHiddenElements: true };

/**
 * The steps that a person takes in the mounted application. Each step looks only at the window on top, and waits until
 * it can be done.
 * @param hasFailed whether the application has reported an error. Then no step waits any longer
 */
export function holdPhone(hasFailed: () => boolean) {
  const system = createSystem();
  const front = () => system.topWindow() ?? screen.UNSAFE_root;
  const byRole = (role: Role, { name, ...state }: Wanted) =>
    within(front())
      .queryAllByRole(role, { ...state, ...all })
      .filter((view) => isCalled(view, name) && shows(view));
  const byLabel = (label: string) => within(front()).queryAllByLabelText(label, all).filter(shows);
  const byText = (text: Name) => within(front()).queryAllByText(text, all).filter(shows);

  /** Calls `look` until it succeeds. Gives up after `PATIENCE`, or once the application has reported an error. */
  async function until<Found>(look: () => Found): Promise<Found> {
    const limit = Date.now() + PATIENCE;
    for (;;) {
      await pause(20);
      system.draw();
      try {
        return look();
      } catch (error) {
        if (!hasFailed() && Date.now() < limit) continue;
        const [reason] = (error as Error).message.split('\n');
        throw new Error(`${reason}\nThe phone shows: ${wordsIn(front()).join(' · ')}`);
      }
    }
  }

  /** Waits until the control takes touches and is enabled, as a person does while a page slides or a button is busy. */
  const reach = (name: Name, find: () => Element[]) =>
    until(() => {
      const control = present(name, find()).findLast(takesTouches);
      if (!control) throw new Error(`${name} is there, but it takes no touches.`);
      expect(control).toBeEnabled();
      return control;
    });
  const control = (role: Role, name: Name) => reach(name, () => byRole(role, { name }));
  const tap = async (role: Role, name: Name) => fire(await control(role, name), 'onPress');
  const finds = (role: Role, wanted: Wanted) => until(() => void present(wanted.name, byRole(role, wanted)));

  return {
    until,
    finds,
    tap,
    tapNotice: system.tapNotice,
    comeBack: system.comeBack,
    follow: system.follow,
    back: system.pressBack,
    async press(...names: Name[]) {
      for (const name of names) await tap('button', name);
    },
    /** Puts a finger on a button that is held, such as the one that records a voice, until `lift`. */
    async touch(name: Name) {
      const button = await control('button', name);
      const finger = { nativeEvent: { pageX: 0, pageY: 0, touches: [{}] } };
      fire(button, 'onResponderGrant', finger);
      return { lift: () => fire(button, 'onResponderRelease', finger) };
    },
    async write(label: string, text: string) {
      fire(await reach(label, () => byLabel(label)), 'onChangeText', text);
    },
    async drawDot() {
      await control('img', /^Холст/);
      const dot = [State.BEGAN, State.ACTIVE, State.END].map((state) => ({ state, x: 180, y: 90 }));
      act(() => fireGestureHandler(getByGestureTestId('drawing-pen'), dot));
    },
    sees: (heading: string) => finds('heading', { name: beginningWith(heading) }),
    reads: (text: Name) => until(() => present(text, byText(text))[0] as Element),
    /** Presses the back key until no window is open or this text shows, and agrees when a game asks whether to leave. */
    leaves: (upTo?: Name) =>
      until(() => {
        if (upTo ? byText(upTo).length > 0 : !system.topWindow()) return;
        const [agree] = byRole('button', { name: 'Выйти из игры' });
        if (agree) fire(agree, 'onPress');
        else if (system.topWindow()) system.pressBack();
        throw new Error('The back key does not lead out.');
      }),
  };
}

/**
 * Fails when nothing was found. The testing library's own `get…` would print the whole tree each time that it finds
 * nothing, and that takes longer than all the rest of the test.
 */
function present(name: Name, found: Element[]): Element[] {
  if (found.length === 0) throw new Error(`There is no ${name}.`);
  return found;
}

function wordsIn(view: Element | string): string[] {
  if (typeof view === 'string') return [view];
  if (typeof view.type === 'string' && !shows(view)) return [];
  const label = typeof view.type === 'string' && (view.props['aria-label'] ?? view.props.accessibilityLabel);
  return [...(label ? [`[${label}]`] : []), ...view.children.flatMap(wordsIn)];
}

/** Whether the view has this name: as its label, or as one of the texts in it. */
function isCalled(view: Element, name: Name): boolean {
  const { queryAllByLabelText, queryAllByText } = within(view);
  return queryAllByLabelText(name, all).length + queryAllByText(name, all).length > 0;
}

const shows = (view: Element) => !liesIn(view, (look) => look['aria-hidden'] || look.display === 'none');
const takesTouches = (view: Element) => !liesIn(view, ({ pointerEvents }) => pointerEvents === 'none');

/** Calls the handler of this name, be it on the element itself or on the nearest one around it. */
function fire({ props, parent }: Element, handler: string, ...values: unknown[]): void {
  if (props[handler]) act(() => void props[handler](...values));
  else if (parent) fire(parent, handler, ...values);
  else throw new Error(`Nobody has an ${handler}.`);
}

const beginningWith = (text: string) => new RegExp(`^${text.replace(/[.?*+()[\]]/g, '\\$&')}`);
