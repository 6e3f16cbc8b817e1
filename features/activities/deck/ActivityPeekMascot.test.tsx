/*
 * Checks the mascot by the position of its head after given times: it peeks once by itself, and
 * with reduced motion it stands still until `retreat`. Both tests read the animated style, not the
 * picture.
 */
import { act, screen } from '@testing-library/react-native';
import { createRef } from 'react';
import { getAnimatedStyle } from 'react-native-reanimated';
import { mountScreen } from '@/host/testing/mountScreen';
import { ActivityPeekMascot, type PeekHandle } from './ActivityPeekMascot';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const handle = createRef<PeekHandle>();
const mascot = (active: boolean) => <ActivityPeekMascot ref={handle} active={active} visible width={300} />;

/** How far its head is down after so many milliseconds: by 86 it is out of sight. */
async function depthAfter(time: number) {
  await act(() => jest.advanceTimersByTimeAsync(time));
  // The clipping window is `aria-hidden`, so a plain query would miss the head.
  const head = screen.getByTestId('activity-peek-head', { includeHiddenElements: true });
  return (getAnimatedStyle(head) as { transform: [{ translateY: number }] }).transform[0].translateY;
}

test('it peeks when its card comes to the front, and only the first time', async () => {
  await mountScreen(mascot(false));
  // The width of 300 gives 0.31 × 300 = 93, which is clamped to 86. Hidden means down by that
  // whole size.
  expect(await depthAfter(1000)).toBe(86);
  screen.rerender(mascot(true));
  expect(await depthAfter(1000)).toBe(0);
  screen.rerender(mascot(false));
  screen.rerender(mascot(true));
  // The first peek has set `done`, so the second activation leaves the head where the cleanup put
  // it.
  expect(await depthAfter(1000)).toBe(86);
});

test('where nothing may move it stays, until the card is taken', async () => {
  await mountScreen(mascot(true), { reducedMotion: true });
  expect(await depthAfter(5000)).toBe(0);
  act(() => handle.current?.retreat());
  expect(await depthAfter(50)).toBe(86);
});
