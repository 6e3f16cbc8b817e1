/*
 * Drives `useModalMotion` through whole lives of a modal with fake timers, and reads `progress`,
 * `settled` and `closing` along the way. Most cases start from `openSheet`, which shows a sheet
 * but leaves it to the test to call `enter`. The cases cover exits, interruptions, hiding, reduced
 * motion and the link to `NavigationScene`.
 */
import { act, renderHook } from '@testing-library/react-native';
import type { ReactNode } from 'react';
import { AccessibilityInfo } from 'react-native';
import { MotionProvider } from './MotionProvider';
import { NavigationScene } from './NavigationScene';
import { type ModalMotion, useModalMotion } from './useModalMotion';

/**
 * Takes the listener that is registered when `MotionProvider` mounts, so that a test can change
 * the setting midway.
 */
let setReduced: (reduced: boolean) => void;

beforeEach(() => {
  jest.useFakeTimers();
  jest.spyOn(AccessibilityInfo, 'isReduceMotionEnabled').mockResolvedValue(false);
  jest.spyOn(AccessibilityInfo, 'addEventListener').mockImplementation(((_: string, listener: never) => {
    setReduced = listener;
    return { remove: () => {} };
  }) as never);
});

const wait = (time: number) => act(() => jest.advanceTimersByTime(time));

async function openSheet() {
  const wrapper = ({ children }: { children: ReactNode }) => <MotionProvider>{children}</MotionProvider>;
  const view = renderHook(
    ({ visible }: { visible: boolean }) => useModalMotion(visible, true, false, 'sheet'),
    {
      wrapper,
      initialProps: { visible: false },
    },
  );
  // Lets the system's answer, false, arrive first. Until then motion counts as reduced, and
  // `enter` would jump straight to 1.
  await act(async () => {});
  view.rerender({ visible: true });
  // Reads the latest result on each call, since the hook returns a new object when `settled` or
  // `closing` changes.
  const motion = (): ModalMotion => view.result.current;
  return { ...view, motion };
}

test('a sheet comes in, and tells once that it has left', async () => {
  const { motion } = await openSheet();
  expect(motion()).toMatchObject({ settled: false, closing: false });
  expect(motion().progress.value).toBe(0);
  act(() => motion().enter());
  // As long as `SPRING_LIMIT`, so the sheet settles even if no end of the spring is reported.
  wait(700);
  expect(motion().settled).toBe(true);
  expect(motion().progress.value).toBe(1);

  const done = jest.fn();
  // The first `exit` marks the run as exiting, and the three calls after it return early.
  act(() => {
    motion().exit(done);
    motion().exit(done);
    motion().enter();
    motion().restore();
  });
  expect(motion().closing).toBe(true);
  expect(done).not.toHaveBeenCalled();
  wait(1000);
  expect(done).toHaveBeenCalledTimes(1);
  expect(motion().progress.value).toBe(0);
});

test('a sheet that leaves while it comes in never comes to rest', async () => {
  const { motion } = await openSheet();
  act(() => motion().enter());
  wait(60);
  const caught = motion().progress.value;
  expect(caught).toBeGreaterThan(0);
  act(() => motion().exit(() => {}));
  wait(30);
  expect(motion().progress.value).toBeLessThan(caught);
  // Long enough for the entrance to have ended too, had the exit not made its generation outdated.
  wait(1000);
  expect(motion()).toMatchObject({ settled: false, closing: true });
});

test('what a finger has stopped stays where it is until it springs back', async () => {
  const { motion } = await openSheet();
  act(() => motion().enter());
  wait(60);
  act(() => motion().interrupt());
  const caught = motion().progress.value;
  // Runs past the 700 ms limit of the spring. Had `interrupt` left that timer running, it would
  // have set the value to 1.
  wait(1000);
  expect(motion().progress.value).toBe(caught);
  act(() => motion().restore());
  wait(700);
  expect(motion().progress.value).toBe(1);
  expect(motion().settled).toBe(true);
});

test('hiding a sheet that is leaving forgets whom to tell', async () => {
  const { motion, rerender } = await openSheet();
  const done = jest.fn();
  act(() => motion().exit(done));
  // The cleanup drops the pending callback and interrupts the exit, then the effect resets
  // `closing`.
  rerender({ visible: false });
  wait(1000);
  expect(done).not.toHaveBeenCalled();
  expect(motion().closing).toBe(false);
});

test('a sheet that is leaving is gone at once when motion is reduced', async () => {
  const { motion } = await openSheet();
  const done = jest.fn();
  act(() => motion().exit(done));
  // No time passes here: the pending exit makes the value jump to 0, and `hurry` calls `done`
  // within the same update.
  act(() => setReduced(true));
  expect(done).toHaveBeenCalledTimes(1);
  expect(motion().progress.value).toBe(0);
});

test('a screen that stops pushing the scene aside goes on showing', async () => {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <MotionProvider>
      <NavigationScene>{children}</NavigationScene>
    </MotionProvider>
  );
  const { result, rerender } = renderHook(
    ({ parallax }: { parallax: boolean }) => useModalMotion(true, true, parallax),
    { wrapper, initialProps: { parallax: true } },
  );
  await act(async () => {});
  act(() => result.current.enter());
  wait(700);
  // Only unregisters the progress from the scene. The modal still moves by that value, so it has
  // to stay at 1.
  rerender({ parallax: false });
  expect(result.current.progress.value).toBe(1);
});
