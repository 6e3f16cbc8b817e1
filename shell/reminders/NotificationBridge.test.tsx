import { act } from '@testing-library/react-native';
import { scheduleRitualReminders, subscribeToNotifications } from '@/cloud/notifications/deviceNotifications';
import { serverNow } from '@/domain/base/clocks';
import { addDays, dayStamp } from '@/domain/base/localTime';
import type { AccountSnapshot } from '@/domain/records/account';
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

test.each([
  ['nobody has come yet', undefined, 1],
  ['the other one has gone', 'boris', 0],
])('the anniversary where %s', async (_, companion, times) => {
  const isoDate = addDays(dayStamp(), 1);
  const date = {
    id: 'a',
    title: 'Годовщина',
    date: '',
    isoDate,
    profileKey: 'anniversary',
    reminder: true,
  } as const;
  const state = pairState({
    sharedEvents: [date],
    calendarPreferences: { me: { a: { enabled: true, from: 0 } }, partner: {} },
  });
  const snapshot = {
    pair: { id: 'p', role: 'me', connected: false, companion },
  } as unknown as AccountSnapshot;
  await mountScreen(<NotificationBridge onOpen={() => {}} />, { state, account: { snapshot } });
  const [, plan] = jest.mocked(scheduleRitualReminders).mock.lastCall ?? [];
  expect(plan).toHaveLength(times);
});
