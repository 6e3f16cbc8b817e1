/*
 * Mounts the whole main screen with test data and checks it from outside: a press on a tab selects
 * it, the daily intro depends on a connected partner, and the dialogue and the moments are mounted
 * ahead of their first visit. The last test runs on fake timers, because that mounting waits for a
 * delay and for idle time.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { activityOnboardingKey } from '@/features/catalogue/firstSteps/activityOnboarding';
import { mountScreen } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { Experience } from './Experience';

test('the tabs of the main screen open on a phone', async () => {
  await mountScreen(<Experience />);
  for (const name of ['Игры', 'Наше', 'Активности']) {
    fireEvent.press(screen.getByRole('tab', { name }));
    expect(await screen.findByRole('tab', { name, selected: true })).toBeOnTheScreen();
  }
});

test.each([
  ['with', true],
  ['without', false],
])('%s a partner, the daily intro shows: %s', async (_, connected) => {
  const pair = { id: 'pair', role: 'me', connected } as const;
  await mountScreen(<Experience />, {
    deviceValues: { [activityOnboardingKey]: JSON.stringify({ completed: true }) },
    account: { snapshot: accountSnapshot({ pair }) },
  });
  // An immediate check would let the case that expects 0 pass before the intro had any chance to
  // open.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(screen.queryAllByText('5 минут в день для укрепления отношений')).toHaveLength(connected ? 1 : 0);
});

test('the dialogue and the moments stand ready before anybody opens them, also with what is new by then', async () => {
  jest.useFakeTimers();
  // 3000 ms is longer than the 1500 ms of `START` that `Experience` waits before it mounts the
  // first page.
  const calm = () => act(() => jest.advanceTimersByTimeAsync(3000));
  const moments = () => screen.queryAllByTestId('story-card', { includeHiddenElements: true }).length;
  const drawn = () => screen.queryAllByTestId('dialogue-message', { includeHiddenElements: true }).length;
  const app = await mountScreen(<Experience />, {
    state: pairState({
      messages: [chatMessage()],
      memories: [{ id: 'm', title: '', date: '2025-03-08', imageKey: 'city' }],
    }),
  });
  expect(drawn()).toBe(0);
  await calm();
  expect(drawn()).toBe(1);
  app.partner({ type: 'MESSAGE', message: chatMessage({ id: 'm2', from: 'partner', text: 'Ты где?' }) });
  await calm();
  expect(drawn()).toBe(2);
  expect(moments()).toBe(1);
  // Without `includeHiddenElements` the query skips what is hidden, so the message is mounted and
  // counted by `drawn()`, but not yet in view.
  expect(screen.queryByText('Ты где?')).toBeNull();

  fireEvent.press(screen.getByRole('tab', { name: /^Диалог/ }));
  await calm();
  expect(screen.getByText('Ты где?')).toBeOnTheScreen();
  jest.useRealTimers();
});
