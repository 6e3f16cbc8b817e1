import { act } from '@testing-library/react-native';
import { subscribeToNotifications } from '@/cloud/notifications/deviceNotifications';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { NotificationBridge } from './NotificationBridge';

jest.mock('@/cloud/notifications/deviceNotifications', () => ({
  clearRetiredNotifications: async () => {},
  flushPushOpens: async () => {},
  scheduleRitualReminders: async () => {},
  subscribeToNotifications: jest.fn(() => () => {}),
}));

test('a notice that is quicker than what it tells of opens that once it has come', async () => {
  const onOpen = jest.fn();
  const app = await mountScreen(<NotificationBridge onOpen={onOpen} />);
  const tap = jest.mocked(subscribeToNotifications).mock.lastCall?.[0] as (target: OpenTarget) => void;
  const target = { eventKind: 'wish', targetId: 'sea' };
  act(() => tap(target));
  expect(onOpen).not.toHaveBeenCalled();
  app.partner({ type: 'WISH_ADD', wish: wish() });
  await act(async () => new Promise((resolve) => setTimeout(resolve, 10)));
  expect(onOpen.mock.calls).toEqual([[target]]);

  act(() => tap({ gameId: 'draw' }));
  expect(onOpen).toHaveBeenCalledTimes(2);

  jest.useFakeTimers();
  act(() => tap({ eventKind: 'note', targetId: 'gone' }));
  act(() => jest.advanceTimersByTime(5000));
  expect(onOpen).toHaveBeenCalledTimes(2);
  expect(app.toasts).toEqual(['Запись не открылась: её удалили или нет связи.']);
  jest.useRealTimers();
});
