import { serverNow } from '@/domain/base/clocks';
import { localClock } from '@/domain/base/localTime';

/**
 * An id for what a person creates on this device. What reducers create gets a `derivedId`, the same on every device.
 */
export function uid(): string {
  return `${serverNow()}-${Math.random().toString(36).slice(2, 7)}`;
}

/** The time of day that a new message shows. */
export function timeNow(): string {
  return localClock();
}
