declare const device: unique symbol;

/**
 * A time by this device's clock, which people set as they like. Any other time is a number, by the server's clock, and
 * the compiler refuses to compare the two.
 */
export type DeviceTime = { readonly [device]: 'clock' };

/** Stands in each answer of the server, in milliseconds. */
const HEADER = 'x-server-time';

/** In milliseconds: the server's clock is that much ahead of the device's. On the server itself there is nothing between. */
let ahead = 0;

/** The time by which everything is stamped that two devices or the server compare. */
export const serverNow = (): number => Date.now() + ahead;

/** For a time that was stored as a number, or that the system has given. */
export const deviceTime = (milliseconds: number) => milliseconds as unknown as DeviceTime;

/** For what this device alone compares, also after a restart. */
export const deviceNow = () => deviceTime(Date.now());

/** In milliseconds. */
export const timeSince = (start: DeviceTime, end = deviceNow()): number => Number(end) - Number(start);

const started = deviceNow();

/** In milliseconds since the application was started, for counting what doesn't outlive it. */
export const uptime = (): number => timeSince(started);

/**
 * Takes the time out of an answer that has just come. It was written at some moment since the request was `sent`, and on a
 * slow line that is long: what the clocks differ by stays as it is known, unless that can't be.
 */
export function hearServerTime(headers: Headers, sent: DeviceTime): void {
  const time = Number(headers.get(HEADER));
  if (!(time > 0)) return;
  const least = time - Date.now();
  const most = time - Number(sent);
  // A whole number: the server refuses what has a time with a half in it.
  if (ahead < least || ahead > most) ahead = Math.round((least + most) / 2);
}
