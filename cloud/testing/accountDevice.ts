/*
 * Builds a complete account for tests that talks to a given server, while its storage, files,
 * windows and notifications come from in-memory substitutes. Calls made through `call` pass a
 * wrapper that records them and can refuse them or hold back their replies. Lifecycle changes and
 * links reach the account through sets of listeners that a test triggers by hand. The caller has
 * to run `account.start()` itself, then changes conditions through the returned members, waits
 * with `until`, and calls `disconnect` at the end.
 */
import WebSocket from 'ws';
import { createAccount } from '@/cloud/account/account';
import type { AccountServices } from '@/cloud/account/accountServices';
import { createDiagnostics } from '@/cloud/analytics/diagnostics';
import { createCloudCall } from '@/cloud/client/cloudCall';
import { openCloud } from '@/cloud/client/cloudClient';
import { createForegroundPolling } from '@/cloud/client/foregroundPolling';
import { createRowWatch } from '@/cloud/client/rowWatch';
import { createKeptFiles } from '@/cloud/media/keptFiles';
import { createMediaCache } from '@/cloud/media/mediaCache';
import { recentDialogueMedia } from '@/cloud/media/recentDialogueMedia';
import { createPushRegistration, createWithdrawal } from '@/cloud/notifications/pushRegistration';
import { createReminders } from '@/cloud/notifications/reminders';
import { createSystemNotices } from '@/cloud/notifications/systemNotices';
import { createRemoteStoreMaker } from '@/cloud/remote/remoteStore';
import { memoryNotifications } from '@/platform/notifications/memoryNotifications';
import type { Lifecycle } from '@/platform/running/lifecycle';
import { memoryFiles } from '@/platform/testing/memoryFiles';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { memoryWindows } from '@/platform/testing/memoryWindows';
import type { CloudCall } from '@/store/functionContract';
import { createNoticeQueue } from '@/ui/notices/noticeQueue';

/** The cloud client leaves timers of up to a minute behind. A test must not have to wait for them. */
const setNodeTimeout = globalThis.setTimeout as unknown as (...timer: unknown[]) => NodeJS.Timeout;
// Takes effect for the whole process as soon as this module is imported. An unreferenced timer
// still fires while something else keeps Node running, and it can still be passed to
// `clearTimeout`.
globalThis.setTimeout = ((...timer: unknown[]) =>
  setNodeTimeout(...timer).unref()) as unknown as typeof setTimeout;

/** What stays on a device when the application ends. */
export const newDisk = () => ({
  openWindow: memoryWindows(),
  storage: memoryStorage(),
  secureStorage: memoryStorage(),
  files: memoryFiles(),
});

export type AccountDevice = ReturnType<typeof startAccountDevice>;

/** The account on a device without a screen, put together as the application does it. */
export function startAccountDevice(server: string, disk = newDisk(), zone = 'Europe/Moscow') {
  // Starting a second device with the disk of an ended one imitates a restart: it gets the same
  // storage objects, while the variables below begin afresh.
  const { storage, secureStorage, files } = disk;
  const project = { address: 'https://brenta-test.supabase.co', key: 'sb_publishable_test', server };
  let state: Lifecycle = 'active';
  const lifecycleListeners = new Set<(state: Lifecycle) => void>();
  const foreground = {
    lifecycle: () => state,
    watchLifecycle(listener: (state: Lifecycle) => void) {
      lifecycleListeners.add(listener);
      return () => void lifecycleListeners.delete(listener);
    },
  };
  const cloud = openCloud({
    project,
    secureStorage,
    watchLifecycle: foreground.watchLifecycle,
    WebSocket: WebSocket as unknown as Parameters<typeof openCloud>[0]['WebSocket'],
  });
  const directCall = createCloudCall(cloud.getCloudClient);
  const asked: string[] = [];
  /** By operation, the code with which it is refused. */
  const refusals = new Map<string, string>();
  // While this is undefined, replies pass without waiting for a release.
  let held: Promise<void> | undefined;
  // The operation is noted before a refusal is looked up, so `takeAsked` lists refused operations
  // too. A refused one throws here and never reaches the server.
  const call = (async (operation, ...rest) => {
    asked.push(operation);
    if (refusals.has(operation)) throw new Error(refusals.get(operation));
    const reply = await directCall(operation, ...rest);
    // Waiting comes after the server has replied, so its work is already done while the device
    // doesn't know yet. `held` is read only at this point, so `holdAnswers` also catches a request
    // that is already under way.
    await held;
    return reply;
  }) as CloudCall;

  const watchRow = createRowWatch(cloud.getCloudClient);
  const foregroundPolling = createForegroundPolling(foreground);
  const system = memoryNotifications(crypto.randomUUID());
  const push = createPushRegistration({
    call,
    withdraw: createWithdrawal(cloud.getCloudClient),
    storage,
    push: system.pushService,
    isAllowed: system.notifications.isAllowed,
    ensureAndroidNotificationChannel: async () => {},
    projectId: 'p',
  });
  const reminders = createReminders(system.notifications);
  const systemNotices = createSystemNotices(system.notifications, storage, () => {});
  // Finds and fetches nothing, so no media is downloaded.
  const media = createMediaCache({ find: () => undefined, fetch: async () => null });
  const reported: string[] = [];
  const diagnostics = createDiagnostics({
    call,
    storage,
    platform: 'android',
    release: 'test',
    reportAnalyticsDiagnostic: (code) => reported.push(code),
    watchLifecycle: foreground.watchLifecycle,
    watchUncaughtErrors: () => {},
  });
  const notices = createNoticeQueue();
  const linkListeners = new Set<(link: string) => void>();
  // `Object.assign` below extends this same object and returns it. So a test that sets
  // `launchLink` on the device changes what `links.launchLink()` answers from then on.
  const device = { launchLink: null as string | null, analyticsOwners: [] as (string | null)[] };
  const links: AccountServices['links'] = {
    launchLink: async () => device.launchLink,
    watchLinks(listener) {
      linkListeners.add(listener);
      return () => void linkListeners.delete(listener);
    },
  };

  const account = createAccount({
    ...cloud,
    ...diagnostics,
    ...push,
    call,
    firstScreen: { isBeingDrawn() {} },
    watchRow,
    loadPairedCloud: async () => ({
      recentDialogueMedia,
      makeRemoteStore: createRemoteStoreMaker({
        call,
        watchRow,
        // Hands the action back unchanged, so nothing is uploaded.
        uploadActionMedia: async (action) => action,
        foregroundPolling,
        watchWebConnectionRecovery: () => () => {},
      }),
    }),
    foreground,
    foregroundPolling,
    windows: disk.openWindow(),
    storage,
    timeZone: () => zone,
    beginWithZone() {},
    setCloudMedia: media.set,
    uploadProfilePhoto: async (address) => address,
    clearOfflineAccountMedia: async () => {},
    clearKeptFiles: createKeptFiles(files, storage).clearKeptFiles,
    notices,
    forgetAnalytics() {},
    setAnalyticsOwner: (userId) => device.analyticsOwners.push(userId),
    clearAccountNotifications: reminders.clearAccountNotifications,
    links,
  });

  const client = cloud.getCloudClient();
  if (!client) throw new Error('There is no cloud');

  return Object.assign(device, {
    account,
    client,
    call,
    push,
    system,
    storage,
    reminders,
    systemNotices,
    notices,
    media,
    links,
    /** The codes that were reported. */
    reported,
    /** The operations since the last time. */
    takeAsked: () => asked.splice(0),
    refusals,
    /** Keeps the answers of the server back until the returned function is called. */
    holdAnswers() {
      let release = () => {};
      held = new Promise((resolve) => {
        release = () => {
          // Cleared before the waiting calls go on, so that later calls are no longer held.
          held = undefined;
          resolve();
        };
      });
      return release;
    },
    setLifecycle(next: Lifecycle) {
      // Set before the listeners run, so that one which asks `lifecycle()` gets the new state.
      state = next;
      // Goes through a copy, because a listener may add or remove listeners while it runs.
      for (const listener of [...lifecycleListeners]) listener(next);
    },
    follow(link: string) {
      for (const listener of [...linkListeners]) listener(link);
    },
    disconnect() {
      void client.auth.stopAutoRefresh();
      void client.realtime.disconnect();
    },
    /** Waits until the account is as it should be. */
    until(fits: (state: ReturnType<typeof account.state>) => unknown, patience = 15_000): Promise<void> {
      return new Promise((resolve, reject) => {
        const timer = setTimeout(() => {
          stop();
          // The snapshot is taken apart to keep the message short: of it, only `pair` is printed.
          // The source text of `fits` shows which condition was never met.
          const { snapshot, ...rest } = account.state();
          reject(new Error(`It never came to that: ${fits}\n${JSON.stringify([rest, snapshot?.pair])}`));
        }, patience);
        const look = () => {
          // Any truthy value counts as fitting, so a condition may simply return the object it
          // looks for.
          if (!fits(account.state())) return;
          clearTimeout(timer);
          stop();
          resolve();
        };
        const stop = account.subscribe(look);
        // The state may fit already, and then no further change might come to trigger the check.
        // This has to follow the subscription, since `look` calls `stop`, which must have its
        // value by then.
        look();
      });
    },
  });
}
