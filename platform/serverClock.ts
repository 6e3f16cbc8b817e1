/** Stands in each answer of the server, in milliseconds. */
const HEADER = 'x-server-time';

/** In milliseconds: the server's clock is that much ahead of the device's, which people set as they like. */
let ahead = 0;

/** The time by which everything is stamped that two devices and the server compare. */
export const serverNow = (): number => Date.now() + ahead;

/** Takes the time out of an answer that has just come. */
export function hearServerTime(headers: Headers): void {
  const time = Number(headers.get(HEADER));
  if (time > 0) ahead = time - Date.now();
}
