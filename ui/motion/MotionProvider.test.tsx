/*
 * Checks which source `MotionProvider` believes when the system's first answer and a change arrive
 * in the unusual order. Both are held back by mocks, and the test releases them by hand.
 */
import { act, renderHook } from '@testing-library/react-native';
import { AccessibilityInfo } from 'react-native';
import { MotionProvider, useReducedMotion } from './MotionProvider';

test('nothing moves until the system has answered, and a change counts for more than a late answer', async () => {
  let answer = (_: boolean) => {};
  let change = (_: boolean) => {};
  jest
    .spyOn(AccessibilityInfo, 'isReduceMotionEnabled')
    .mockReturnValue(new Promise((resolve) => (answer = resolve)));
  jest.spyOn(AccessibilityInfo, 'addEventListener').mockImplementation(((_: string, listener: never) => {
    change = listener;
    return { remove: () => {} };
  }) as never);

  const { result } = renderHook(useReducedMotion, { wrapper: MotionProvider });
  expect(result.current).toBe(true);
  act(() => change(false));
  expect(result.current).toBe(false);
  // The first question is answered only now, and the asynchronous `act` lets its promise callbacks
  // run before the check.
  await act(async () => answer(true));
  expect(result.current).toBe(false);
});
