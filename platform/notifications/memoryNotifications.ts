import { serverNow } from '@/domain/base/clocks';
import type { DeviceNotifications, NoticeRequest, PushService, SystemNotice } from './notificationTypes';

/**
 * Stands in for the system where there are no notices: in the browser, and in tests. It keeps what is planned, and
 * shows nothing. `tap` does what happens when a person taps a notice.
 */
export function memoryNotifications(deviceToken: string) {
  const planned = new Map<string, NoticeRequest>();
  const showing = new Map<string, SystemNotice>();
  const channels = new Map<string, string>();
  const tapListeners = new Set<(notice: SystemNotice) => void>();
  const tokenListeners = new Set<Parameters<PushService['watchDeviceToken']>[0]>();
  let tapped: SystemNotice | undefined;
  // The date of the last tap. It starts from now, so that after a reload no tap has the date of an earlier one.
  let taps = serverNow();
  const device = { allowed: true, token: deviceToken };

  const systemNotice = ({ identifier, data }: Pick<NoticeRequest, 'identifier' | 'data'>): SystemNotice => ({
    identifier,
    content: { data },
  });

  const notifications: DeviceNotifications = {
    setChannel: async (id, name) => void channels.set(id, name),
    isAllowed: async () => device.allowed,
    allow: async () => device.allowed,
    schedule: async (request) => {
      if (request.trigger.kind === 'now') showing.set(request.identifier, systemNotice(request));
      else planned.set(request.identifier, request);
    },
    scheduled: async () => [...planned.values()].map(systemNotice),
    cancel: async (identifier) => void planned.delete(identifier),
    shown: async () => [...showing.values()],
    dismiss: async (identifier) => void showing.delete(identifier),
    dismissAll: async () => showing.clear(),
    // These notices never appear on a screen, so there is none to hold back.
    holdBack: () => () => {},
    lastTapped: () => tapped,
    forgetLastTapped: () => {
      tapped = undefined;
    },
    watchTaps(listener) {
      tapListeners.add(listener);
      return () => {
        tapListeners.delete(listener);
      };
    },
  };

  const pushService: PushService = {
    isAvailable: true,
    deviceToken: async () => ({ type: 'web', data: device.token }),
    pushToken: async ({ data }, projectId) => `${projectId}:${data}`,
    watchDeviceToken(listener) {
      tokenListeners.add(listener);
      return () => {
        tokenListeners.delete(listener);
      };
    },
    forgetDeviceToken: async () => {},
  };

  return {
    notifications,
    pushService,
    channels,
    planned: () => [...planned.values()],
    /** Sets what the person answers when they are asked for the permission. */
    setAllowed(allowed: boolean): void {
      device.allowed = allowed;
    },
    setDeviceToken(data: string): void {
      device.token = data;
      for (const listener of [...tokenListeners]) listener({ type: 'web', data });
    },
    /** Taps a notice that is planned or showing, or one that the server has sent with this data. */
    tap(notice: string | Record<string, unknown>): void {
      const known = typeof notice === 'string' && (planned.get(notice) ?? showing.get(notice));
      taps += 1;
      if (known) tapped = { ...('content' in known ? known : systemNotice(known)), date: taps };
      else {
        const data = typeof notice === 'string' ? {} : notice;
        tapped = { identifier: 'push', date: taps, content: { data } };
      }
      for (const listener of [...tapListeners]) if (tapped) listener(tapped);
    },
  };
}
