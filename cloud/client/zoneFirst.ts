import type { CloudCall } from '@/store/functionContract';

/**
 * The server reckons with the days of the zone that it has last heard of. After a flight it hears of the new one before
 * anything else that the phone asks: what was done there would otherwise stand under another day.
 */
export function createZoneFirst(call: CloudCall, timeZone: () => string) {
  /** What the server goes by for the user of this device. */
  let known: { userId: string; zone: string } | undefined;
  let telling: Promise<void> | undefined;

  async function tell(userId: string): Promise<void> {
    const zone = timeZone();
    await call('profile', { timezone: zone }, userId);
    known = { userId, zone };
  }

  const zoneFirst = (async (operation, params, ownerId, signal) => {
    const isAway = ownerId !== undefined && ownerId === known?.userId && known.zone !== timeZone();
    if (isAway && operation !== 'profile') {
      telling ??= tell(ownerId).finally(() => {
        telling = undefined;
      });
      await telling;
    }
    return call(operation, params, ownerId, signal);
  }) as CloudCall;

  return {
    call: zoneFirst,
    /** What the profile says when the phone begins with it. Later only the phone itself changes it. */
    beginWithZone(userId: string, zone: string): void {
      if (known?.userId !== userId) known = { userId, zone };
    },
  };
}
