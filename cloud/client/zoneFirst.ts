import type { CloudCall } from '@/store/functionContract';

/**
 * The server goes by the time zone that it was last told. After a flight, the phone tells it the new zone before any
 * other call. Otherwise what the person does could count for the wrong day.
 */
export function createZoneFirst(call: CloudCall, timeZone: () => string) {
  /** The time zone that the server has for the user of this device. */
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
    /** Takes the zone from the first profile loaded for a user. Later ones may be older than the last `tell`. */
    beginWithZone(userId: string, zone: string): void {
      if (known?.userId !== userId) known = { userId, zone };
    },
  };
}
