import { act } from '@testing-library/react-native';
import { subscribeToNotifications } from '@/cloud/notifications/deviceNotifications';
import { mountScreen } from '@/host/testing/mountScreen';
import { NotificationBridge } from './NotificationBridge';

jest.mock('@/cloud/notifications/deviceNotifications', () => ({
  clearRetiredNotifications: async () => {},
  flushPushOpens: async () => {},
  scheduleRitualReminders: async () => {},
  subscribeToNotifications: jest.fn(() => () => {}),
}));

test('a tap is handed on at once: whoever opens what it leads to also waits for it', async () => {
  const onOpen = jest.fn();
  await mountScreen(<NotificationBridge onOpen={onOpen} />);
  const target = { eventKind: 'calendar', targetId: 'date-surprise:secret' };
  act(() => jest.mocked(subscribeToNotifications).mock.lastCall?.[0](target));
  expect(onOpen.mock.calls).toEqual([[target]]);
});
