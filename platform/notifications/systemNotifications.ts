import { requireNativeModule } from 'expo';
import {
  AndroidImportance,
  AndroidNotificationVisibility,
  addNotificationResponseReceivedListener,
  addPushTokenListener,
  cancelScheduledNotificationAsync,
  clearLastNotificationResponse,
  dismissAllNotificationsAsync,
  dismissNotificationAsync,
  type DevicePushToken as ExpoDeviceToken,
  getAllScheduledNotificationsAsync,
  getExpoPushTokenAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  getPresentedNotificationsAsync,
  type NotificationResponse,
  type NotificationTriggerInput,
  requestPermissionsAsync,
  scheduleNotificationAsync,
  setAutoServerRegistrationEnabledAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
  SchedulableTriggerInputTypes as Triggers,
  unregisterForNotificationsAsync,
} from 'expo-notifications';
import { whileAsked } from '@/platform/running/lifecycle';
import type { DeviceNotifications, NoticeTrigger, PushService, SystemNotice } from './notificationTypes';

const seen = new Set<(notice: SystemNotice) => boolean>();

/** While the application is open, notices show without a sound. */
setNotificationHandler({
  async handleNotification({ request }) {
    const shows = ![...seen].some((isSeen) => isSeen(request));
    return {
      shouldShowBanner: shows,
      shouldShowList: shows,
      shouldPlaySound: false,
      shouldSetBadge: false,
    };
  },
});

function systemTrigger(trigger: NoticeTrigger, channelId: string): NotificationTriggerInput {
  const place = { channelId, minute: 0 };
  switch (trigger.kind) {
    case 'now':
      return { channelId };
    case 'date':
      return { type: Triggers.DATE, date: trigger.timestamp, channelId };
    case 'weekly':
      return { ...place, type: Triggers.WEEKLY, weekday: trigger.weekday, hour: trigger.hour };
    case 'monthly':
      return { ...place, type: Triggers.MONTHLY, day: trigger.day, hour: trigger.hour };
    case 'yearly':
      return {
        ...place,
        type: Triggers.YEARLY,
        month: trigger.month,
        day: trigger.day,
        hour: trigger.hour,
      };
    default:
      return { ...place, type: Triggers.DAILY, hour: trigger.hour };
  }
}

const tappedNotice = ({ notification: { request, date } }: NotificationResponse) => ({ ...request, date });

export const notifications: DeviceNotifications = {
  async setChannel(id, name) {
    await setNotificationChannelAsync(id, {
      name,
      importance: AndroidImportance.DEFAULT,
      lockscreenVisibility: AndroidNotificationVisibility.PRIVATE,
    });
  },
  isAllowed: async () => (await getPermissionsAsync()).granted,
  allow: async () =>
    (
      await whileAsked(() =>
        requestPermissionsAsync({ ios: { allowAlert: true, allowBadge: true, allowSound: false } }),
      )
    ).granted,
  async schedule({ identifier, title, body, data, channel, trigger }) {
    // `thread` is left out: the library can't set it, and Android lists all notices of an application together.
    await scheduleNotificationAsync({
      identifier,
      content: { title, body, data },
      trigger: systemTrigger(trigger, channel),
    });
  },
  scheduled: getAllScheduledNotificationsAsync,
  cancel: cancelScheduledNotificationAsync,
  shown: async () => (await getPresentedNotificationsAsync()).map(({ request }) => request),
  dismiss: dismissNotificationAsync,
  dismissAll: dismissAllNotificationsAsync,
  holdBack(isSeen) {
    seen.add(isSeen);
    return () => {
      seen.delete(isSeen);
    };
  },
  lastTapped() {
    const response = getLastNotificationResponse();
    return response ? tappedNotice(response) : undefined;
  },
  forgetLastTapped: clearLastNotificationResponse,
  watchTaps(listener) {
    const subscription = addNotificationResponseReceivedListener((response) =>
      listener(tappedNotice(response)),
    );
    return () => subscription.remove();
  },
};

export const pushService: PushService = {
  isAvailable: true,
  // Not by the library's `getDevicePushTokenAsync`: once that has failed, it fails at each call until the next start.
  deviceToken: async () => ({
    type: 'android',
    data: await requireNativeModule('ExpoPushTokenManager').getDevicePushTokenAsync(),
  }),
  pushToken: async (device, projectId) =>
    (await getExpoPushTokenAsync({ devicePushToken: device as ExpoDeviceToken, projectId })).data,
  watchDeviceToken(listener) {
    const subscription = addPushTokenListener(listener);
    return () => subscription.remove();
  },
  async forgetDeviceToken() {
    // The system makes a new token later. The library must not report that token to the push service by itself.
    await setAutoServerRegistrationEnabledAsync(false);
    await unregisterForNotificationsAsync();
  },
};
