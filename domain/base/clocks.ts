declare const device: unique symbol;

/**
 * A time by this device's clock, which people set as they like. Any other time is a number, by the server's clock, and
 * the compiler refuses to compare the two.
 */
export type DeviceTime = { readonly [device]: 'clock' };

/** The header by which each answer of the server tells its time, in milliseconds. */
const HEADER = 'x-server-time';

/** By how many milliseconds the server's clock is ahead of the device's. On the server itself it stays 0. */
let ahead = 0;

/** The time now by the server's clock, for all times that other devices or the server compare, too. */
export const serverNow = (): number => Date.now() + ahead;

/** Marks a number as a time by this device's clock: one that was stored here, or that the system has given. */
export const deviceTime = (milliseconds: number) => milliseconds as unknown as DeviceTime;

/** The time now by this device's clock, for times that only this device compares. */
export const deviceNow = () => deviceTime(Date.now());

/** In milliseconds. */
export const timeSince = (start: DeviceTime, end = deviceNow()): number => Number(end) - Number(start);

const started = deviceNow();

/** Milliseconds since the application was started, for times that aren't stored. */
export const uptime = (): number => timeSince(started);

/**
 * Sets `ahead` by the time in an answer that has just come. The server wrote that time at some moment between `sent`
 * and now, so the true difference of the clocks lies between `least` and `most`. If `ahead` lies there
 * already, it stays.
 */
export function hearServerTime(headers: Headers, sent: DeviceTime): void {
  const time = Number(headers.get(HEADER));
  if (!(time > 0)) return;
  const least = time - Date.now();
  const most = time - Number(sent);
  // Rounded, since the server refuses an action whose time is no whole number.
  if (ahead < least || ahead > most) ahead = Math.round((least + most) / 2);
}
