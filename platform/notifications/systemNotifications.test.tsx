import { type Notification, setNotificationHandler } from 'expo-notifications';
import { notifications } from './systemNotifications';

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
