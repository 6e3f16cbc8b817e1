import { setTimeout as pause } from 'node:timers/promises';

/** Waits until there is something to find. */
export async function eventually<Found>(find: () => Found | Promise<Found>): Promise<NonNullable<Found>> {
  for (const end = Date.now() + 45_000; Date.now() < end; await pause(20)) {
    const found = await find();
    if (found) return found;
  }
  throw new Error(`Waited in vain for ${find}`);
}
