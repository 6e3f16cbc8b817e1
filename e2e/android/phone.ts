import { setTimeout as pause } from 'node:timers/promises';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Dimensions, StyleSheet } from 'react-native';

type Element = typeof screen.root;
type Role = Parameters<typeof screen.getByRole>[0];
type Wanted = NonNullable<Parameters<typeof screen.getByRole>[1]>;
type Name = string | RegExp;

export type Phone = ReturnType<typeof holdPhone>;

/** For one step. Far above what it takes, since other tests share the machine. */
const PATIENCE = 60_000;

/**
 * What a person does with the mounted application. Every step waits until it can be done.
 * @param hasFailed after that there is no use in waiting
 */
export function holdPhone(hasFailed: () => boolean) {
  const measured = new WeakSet<Element>();

  /** Nothing is laid out here, and much is drawn only once its room is known: everybody gets the whole window. */
  function layOut() {
    const { width, height } = Dimensions.get('window');
    const waiting = screen.UNSAFE_root.findAll(
      (view) => typeof view.type === 'string' && view.props.onLayout && !measured.has(view),
    );
    if (waiting.length === 0) return;
    act(() => {
      for (const view of waiting) {
        measured.add(view);
        view.props.onLayout({ nativeEvent: { layout: { x: 0, y: 0, width, height } }, persist() {} });
      }
    });
  }

  /** Looks again and again, until `look` doesn't throw. */
  async function until<Found>(look: () => Found): Promise<Found> {
    const limit = Date.now() + PATIENCE;
    for (;;) {
      await pause(20);
      layOut();
      try {
        return look();
      } catch (error) {
        if (hasFailed() || Date.now() > limit) throw error;
      }
    }
  }

  /** A finger waits for a page that slides, and for a button that is busy. */
  const reach = (find: () => Element) =>
    until(() => {
      const control = find();
      expect(control).toBeEnabled();
      if (!takesTouches(control)) throw new Error('It is there, but it takes no touches.');
      return control;
    });
  const tap = async (role: Role, name: Name) =>
    fireEvent.press(await reach(() => screen.getByRole(role, { name })));
  const finds = (role: Role, wanted: Wanted) => until(() => screen.getByRole(role, wanted));

  return {
    until,
    finds,
    tap,
    press: (name: Name) => tap('button', name),
    async write(label: string, text: string) {
      fireEvent.changeText(await reach(() => screen.getByLabelText(label)), text);
    },
    /** The page with this heading, or with one that begins so. */
    sees: (heading: string) => finds('heading', { name: beginningWith(heading) }),
    reads: (text: Name) => until(() => screen.getByText(text)),
  };
}

function takesTouches(view: Element | null): boolean {
  if (!view) return true;
  const pointerEvents = view.props.pointerEvents ?? StyleSheet.flatten(view.props.style)?.pointerEvents;
  return (typeof view.type !== 'string' || pointerEvents !== 'none') && takesTouches(view.parent);
}

const beginningWith = (text: string) => new RegExp(`^${text.replace(/[.?*+()[\]]/g, '\\$&')}`);
