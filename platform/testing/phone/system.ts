import { act } from '@testing-library/react-native';
import { AppState } from 'react-native';

/** Sends an event to all who have subscribed by this mock function and haven't unsubscribed since. */
export function tell(subscribe: unknown, event: unknown) {
  const { calls, results } = (subscribe as jest.Mock).mock;
  const listening = calls.filter((_, index) => results[index]?.value.remove.mock.calls.length === 0);
  act(() => {
    for (const call of listening) call.at(-1)(event);
  });
}

/** The application leaves the front, or comes back to it. */
export function turnTo(state: 'active' | 'background') {
  AppState.currentState = state;
  tell(AppState.addEventListener, state);
}

/**
 * Asks the person for a permission as Android does: in a window of its own, which pauses the application. The answer
 * is there before the application is back.
 */
export async function askPerson(granted: boolean, answered?: Promise<void>) {
  turnTo('background');
  await answered;
  setTimeout(turnTo, 100, 'active');
  return { granted };
}
