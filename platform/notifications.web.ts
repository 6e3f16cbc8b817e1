import { memoryNotifications } from './memoryNotifications';
import type { DeviceNotifications, PushService } from './notificationTypes';

/** Every browser is a device of its own, and stays the same one. */
const TOKEN_KEY = 'brenta-device-token';
const token = localStorage.getItem(TOKEN_KEY) ?? crypto.getRandomValues(new Uint32Array(4)).join('-');
localStorage.setItem(TOKEN_KEY, token);

const system = memoryNotifications(token);

export const notifications: DeviceNotifications = system.notifications;
export const pushService: PushService = system.pushService;

// Nothing shows that could be tapped, so the console can do it: `systemNotices.tap({ targetId: 'mood' })`.
Object.assign(globalThis, { systemNotices: system });
