import { deviceNow } from '@/domain/base/clocks';
import {
  messageNotificationCategory,
  messageNotificationChannel,
  messageNotificationTitle,
  messageTarget,
  notificationChannels,
  type OpenTarget,
} from '@/domain/dialogue/notifications';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { DeviceNotifications, SystemNotice } from '@/platform/notifications/notificationTypes';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { isRetiredNotification } from '@/store/retiredFeatures';
import { isReminder } from './reminders';

const targetFields = [
  'eventKind',
  'targetId',
  'gameId',
  'dateId',
  'scenarioSessionId',
  'scenarioStepId',
  'checkinSessionId',
  'calendarDay',
] as const satisfies readonly (keyof OpenTarget)[];

/** Asks for the permission to show notices, shows and removes them, and tells when one was tapped. */
export function createSystemNotices(
  system: DeviceNotifications,
  storage: Pick<KeyValueStore, 'getItem' | 'setItem'>,
  recordPushOpen: (deliveryId: unknown) => void,
) {
  const answered = createAnsweredNotices(storage);

  async function ensureAndroidNotificationChannel(): Promise<void> {
    for (const [id, name] of notificationChannels) await system.setChannel(id, name);
  }

  /** Notes that the person was asked about notices on this device, so that the application asks only once by itself. */
  const notificationsOffered = () => storage.setItem(OFFERED_KEY, 'yes').catch(() => {});

  return {
    ensureAndroidNotificationChannel,
    notificationsOffered,

    /** Whether the person still has to be asked for the permission to show notices. Each phone needs its own. */
    needsNotificationOffer: async (): Promise<boolean> =>
      !(await system.isAllowed()) && !(await storage.getItem(OFFERED_KEY)),

    async enableNotifications(): Promise<'granted' | 'denied'> {
      await notificationsOffered();
      await ensureAndroidNotificationChannel();
      return (await system.isAllowed()) || (await system.allow()) ? 'granted' : 'denied';
    },

    async clearRetiredNotifications(): Promise<void> {
      const [scheduled, shown] = await Promise.all([system.scheduled(), system.shown()]);
      const clear = (notices: SystemNotice[], away: (identifier: string) => Promise<void>) =>
        notices.filter(isRetiredNotification).map(({ identifier }) => away(identifier));
      await Promise.all([...clear(scheduled, system.cancel), ...clear(shown, system.dismiss)]);
    },

    /**
     * Removes the server's notices once the dialogue has been read, since it shows all that they tell of. The
     * reminders, which this device has planned itself, stay.
     */
    async clearMessageNotices(): Promise<void> {
      const messages = (await system.shown()).filter(({ identifier }) => !isReminder(identifier));
      await Promise.all(messages.map(({ identifier }) => system.dismiss(identifier)));
    },

    /**
     * Keeps the server's notices from showing while the dialogue is being read, until the returned function is called.
     * A notice may arrive after its message was read, and nothing would remove it then.
     */
    holdBackMessageNotices: () => system.holdBack(({ identifier }) => !isReminder(identifier)),

    /** Calls `onOpen` for each notice that is tapped, beginning with the one whose tap has started the application. */
    subscribeToNotifications(onOpen: (target: OpenTarget) => void): () => void {
      let listening = true;
      const take = (notice: SystemNotice) => {
        const data = notice.content.data ?? {};
        if (answered.isNew(notice) && !isRetiredNotification(notice)) {
          recordPushOpen(data.deliveryId);
          onOpen(targetIn(data));
        }
        system.forgetLastTapped();
      };
      const takeLast = () => {
        const last = listening && system.lastTapped();
        if (last) take(last);
      };
      // The notice that has started the application opens at once, if possible. Otherwise a sheet that opens by itself,
      // such as the daily intro, could come first.
      if (answered.isRead()) takeLast();
      else void answered.read.then(takeLast);
      const stopWatching = system.watchTaps(take);
      return () => {
        listening = false;
        stopWatching();
      };
    },

    async sendEventNotification(message: ChatMessage): Promise<void> {
      await system.schedule({
        identifier: `message-${message.id}`,
        title: messageNotificationTitle(message),
        body: message.text,
        thread: `kernomo:${messageNotificationCategory(message)}`,
        data: messageTarget(message),
        channel: messageNotificationChannel(message),
        trigger: { kind: 'now' },
      });
    },

    async testNotification(): Promise<void> {
      await system.schedule({
        identifier: 'test',
        title: 'Kerno · проверка связи',
        body: 'Связь есть. Теперь можно назначать друг другу вечера.',
        data: { eventKind: 'calendar' },
        channel: 'couple',
        trigger: { kind: 'date', timestamp: Number(deviceNow()) + 5000 },
      });
    },
  };
}

const OFFERED_KEY = 'brenta-notices-offered';
const ANSWERED_KEY = 'kerno-answered-notices';
const REMEMBERED = 20;

/**
 * Remembers the taps that have opened something. After Android has ended the application, it may report an old tap
 * again at the next start, and that must open nothing.
 */
function createAnsweredNotices(storage: Pick<KeyValueStore, 'getItem' | 'setItem'>) {
  let known: string[] | undefined;
  const read = storage.getItem(ANSWERED_KEY).then(
    (text) => {
      known = [...(text?.split('\n') ?? []), ...(known ?? [])];
    },
    () => {
      known ??= [];
    },
  );
  return {
    read,
    isRead: () => known !== undefined,
    isNew({ identifier, date }: SystemNotice): boolean {
      const tap = `${identifier} ${date}`;
      if (known?.includes(tap)) return false;
      known = [...(known ?? []), tap].slice(-REMEMBERED);
      storage.setItem(ANSWERED_KEY, known.join('\n')).catch(() => {});
      return true;
    },
  };
}

function targetIn(data: Record<string, unknown>): OpenTarget {
  return Object.fromEntries(
    targetFields.filter((field) => typeof data[field] === 'string').map((field) => [field, data[field]]),
  );
}
