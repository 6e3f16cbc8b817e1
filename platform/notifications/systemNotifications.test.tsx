import { type Notification, setNotificationHandler } from 'expo-notifications';
import { notifications, pushService } from './systemNotifications';

const mockGetToken = jest.fn();
jest.mock('expo', () => ({ requireNativeModule: () => ({ getDevicePushTokenAsync: mockGetToken }) }));

test('a notice whose message is being read does not show, though it comes later', async () => {
  const [handler] = jest.mocked(setNotificationHandler).mock.lastCall ?? [];
  const shows = async (identifier: string) => {
    const notice = {
      date: 0,
      request: { identifier, content: {}, trigger: null },
    } as unknown as Notification;
    return (await handler?.handleNotification(notice))?.shouldShowList;
  };
  const goOn = notifications.holdBack(({ identifier }) => identifier === 'message');
  expect([await shows('message'), await shows('reminder')]).toEqual([false, true]);
  goOn();
  expect(await shows('message')).toBe(true);
});

test('a phone that gets no token for once gets one the next time it asks', async () => {
  mockGetToken.mockRejectedValueOnce(new Error('SERVICE_NOT_AVAILABLE')).mockResolvedValueOnce('device');
  await expect(pushService.deviceToken()).rejects.toThrow('SERVICE_NOT_AVAILABLE');
  expect(await pushService.deviceToken()).toEqual({ type: 'android', data: 'device' });
});
