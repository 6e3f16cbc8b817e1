/*
 * Mounts the component twice on a phone without permission, before and after the offer is marked
 * as made, and compares what the account was asked.
 */
import { act, screen } from '@testing-library/react-native';
import { notificationsOffered } from '@/cloud/notifications/deviceNotifications';
import { mountScreen } from '@/host/testing/mountScreen';
import { PushRegistration } from './PushRegistration';

jest.mock('@/platform/notifications/notifications', () => {
  const system = jest
    .requireActual('@/platform/notifications/memoryNotifications')
    .memoryNotifications('phone') as ReturnType<
    typeof import('@/platform/notifications/memoryNotifications').memoryNotifications
  >;
  // An offer follows only a `denied` result, so this system has to refuse.
  system.setAllowed(false);
  return system;
});

test('a new phone offers notices to whoever has answered on an earlier one, until they answer here', async () => {
  const offers = async () => {
    const { account } = await mountScreen(<PushRegistration />);
    // Registration and the check after it run asynchronously; 20 milliseconds let them finish
    // before the calls are read.
    await act(async () => new Promise((resolve) => setTimeout(resolve, 20)));
    screen.unmount();
    return jest.mocked(account.askNotifications).mock.calls;
  };
  expect(await offers()).toEqual([[true]]);
  await notificationsOffered();
  expect(await offers()).toEqual([]);
});
