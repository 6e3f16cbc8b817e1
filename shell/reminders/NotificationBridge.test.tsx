import { act } from '@testing-library/react-native';
import { scheduleRitualReminders, subscribeToNotifications } from '@/cloud/notifications/deviceNotifications';
import { serverNow } from '@/domain/base/clocks';
import type { MoodValue } from '@/domain/records/moods';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { NotificationBridge } from './NotificationBridge';

jest.mock('@/cloud/notifications/deviceNotifications', () => ({
  clearRetiredNotifications: async () => {},
  flushPushOpens: async () => {},
  scheduleRitualReminders: jest.fn(async () => {}),
  subscribeToNotifications: jest.fn(() => () => {}),
}));

test('a tap is handed on at once: whoever opens what it leads to also waits for it', async () => {
  const onOpen = jest.fn();
  await mountScreen(<NotificationBridge onOpen={onOpen} />);
  const target = { eventKind: 'calendar', targetId: 'date-surprise:secret' };
  act(() => jest.mocked(subscribeToNotifications).mock.lastCall?.[0](target));
  expect(onOpen.mock.calls).toEqual([[target]]);
});

test.each<[MoodValue, string[]]>([
  ['Норм', ['weekly']],
  ['Грустно', ['date', 'date', 'date', 'date']],
])('beside the mood «%s» the device plans %j', async (value, kinds) => {
  const moods = { me: null, partner: { value, at: serverNow() } };
  const state = pairState({ sharedEvents: [], moods });
  await mountScreen(<NotificationBridge onOpen={() => {}} />, { state });
  const [, plan] = jest.mocked(scheduleRitualReminders).mock.lastCall ?? [];
  expect(plan?.map(({ trigger }) => trigger.kind)).toEqual(kinds);
});
