import { memoryNotifications } from './memoryNotifications';
import type { DeviceNotifications, PushService } from './notificationTypes';

/** Every browser is a device of its own, and stays the same one. */
const TOKEN_KEY = 'brenta-device-token';

function deviceToken(): string {
  const made = crypto.getRandomValues(new Uint32Array(4)).join('-');
  try {
    const token = localStorage.getItem(TOKEN_KEY) ?? made;
    localStorage.setItem(TOKEN_KEY, token);
    return token;
  } catch {
    // A browser may keep its storage from a page.
    return made;
  }
}

const system = memoryNotifications(deviceToken());

export const notifications: DeviceNotifications = system.notifications;
export const pushService: PushService = system.pushService;

// Nothing shows that could be tapped, so the console can do it: `systemNotices.tap({ targetId: 'mood' })`.
Object.assign(globalThis, { systemNotices: system });
