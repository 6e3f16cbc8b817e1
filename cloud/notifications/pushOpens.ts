import { type DeviceTime, deviceNow, deviceTime, timeSince } from '@/domain/base/clocks';
import { isUuid } from '@/domain/base/shapes';
import { type DeviceStorage, readable } from '@/platform/storage/storageTypes';
import type { CloudCall } from '@/store/functionContract';

const PREFIX = 'kerno-push-open:';
const WEEK = 604_800_000;

/** Tells the server which of its notices were tapped. Without a connection, the device notes them for up to a week. */
export function createPushOpens(call: CloudCall, storage: DeviceStorage, now: () => DeviceTime = deviceNow) {
  let flushing: Promise<void> | undefined;

  async function send(): Promise<void> {
    const keys = readable(await storage.keys()).filter((key) => key.startsWith(PREFIX));
    const times = await Promise.all(keys.map(async (key) => readable(await storage.getItem(key))));
    for (const [index, key] of keys.entries()) {
      const fresh = timeSince(deviceTime(Number(times[index])), now()) < WEEK;
      if (fresh) await call('push_open', { deliveryId: key.slice(PREFIX.length) });
      await storage.removeItem(key);
    }
  }

  function flushPushOpens(): Promise<void> {
    flushing ??= send().finally(() => {
      flushing = undefined;
    });
    return flushing;
  }

  async function record(deliveryId: string): Promise<void> {
    await storage.setItem(PREFIX + deliveryId, `${now()}`);
    // A running flush may have listed the stored ids before this one was added, so another flush follows.
    await flushing?.catch(() => {});
    await flushPushOpens();
  }

  return {
    flushPushOpens,
    recordPushOpen(deliveryId: unknown): void {
      if (isUuid(deliveryId)) record(deliveryId).catch(() => {});
    },
  };
}
