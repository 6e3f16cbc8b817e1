import { memoryNotifications } from './memoryNotifications';
import type { DeviceNotifications, PushService } from './notificationTypes';

/** Where the browser keeps its token, so that it counts as the same device after a reload. */
const TOKEN_KEY = 'brenta-device-token';

function deviceToken(): string {
  const made = crypto.getRandomValues(new Uint32Array(4)).join('-');
  try {
    const token = localStorage.getItem(TOKEN_KEY) ?? made;
    localStorage.setItem(TOKEN_KEY, token);
    return token;
  } catch {
    // The browser may deny the page its storage.
    return made;
  }
}

const system = memoryNotifications(deviceToken());

export const notifications: DeviceNotifications = system.notifications;
export const pushService: PushService = system.pushService;

// Nothing shows here that a person could tap. To try a tap, call `systemNotices.tap({ targetId:
// 'mood' })` in the console.
Object.assign(globalThis, { systemNotices: system });
