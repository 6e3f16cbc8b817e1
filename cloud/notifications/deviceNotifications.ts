import { cloudCall, getCloudClient } from '@/cloud/deviceCloud';
import { settings } from '@/platform/build/settings';
import { notifications, pushService } from '@/platform/notifications/notifications';
import { storage } from '@/platform/storage/storage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { createPushOpens } from './pushOpens';
import { createPushRegistration, createWithdrawal } from './pushRegistration';
import { createReminders } from './reminders';
import { createSystemNotices } from './systemNotices';

const strictStorage = plainStore(storage, readable);

export const { flushPushOpens, recordPushOpen } = createPushOpens(cloudCall, storage);

export const { scheduleRitualReminders, clearAccountNotifications } = createReminders(notifications);

export const {
  ensureAndroidNotificationChannel,
  notificationsOffered,
  needsNotificationOffer,
  enableNotifications,
  clearRetiredNotifications,
  clearMessageNotices,
  holdBackMessageNotices,
  subscribeToNotifications,
  sendEventNotification,
  testNotification,
} = createSystemNotices(notifications, strictStorage, recordPushOpen);

export const { registerPush, watchPushToken, flushPushRegistration } = createPushRegistration({
  call: cloudCall,
  withdraw: createWithdrawal(getCloudClient),
  storage: strictStorage,
  push: pushService,
  isAllowed: notifications.isAllowed,
  ensureAndroidNotificationChannel,
  projectId: settings.projectId,
});
