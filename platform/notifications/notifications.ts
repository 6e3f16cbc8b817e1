import { isRunningInExpoGo } from 'expo';
import { memoryNotifications } from './memoryNotifications';
import type { DeviceNotifications, PushService } from './notificationTypes';

function withoutSystem() {
  const { notifications, pushService } = memoryNotifications('');
  return { notifications, pushService: { ...pushService, isAvailable: false } };
}

// Inside Expo Go the notifications package throws as soon as it is loaded, so an import would come too early.
const system: typeof import('./systemNotifications') = isRunningInExpoGo()
  ? withoutSystem()
  : require('./systemNotifications');

export const notifications: DeviceNotifications = system.notifications;
export const pushService: PushService = system.pushService;
