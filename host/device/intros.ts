import type { DayStamp } from '@/domain/base/common';
import type { DeviceValues } from '@/store/storeContext';

/** Under this name the device keeps the day on which the daily intro was last shown. */
export const dailyIntroKey = 'intro:daily:last-day';

/** @param stored undefined while the device still reads it: no intro is due then */
export function dailyIntroDue(stored: string | null | undefined, today: DayStamp): boolean {
  return stored !== undefined && stored !== today;
}

/** Which intros have been shown since the application was started. */
export type IntroSession = { has(kind: string): boolean; mark(kind: string): void };

const sessions = new WeakMap<DeviceValues, IntroSession>();
const withoutDevice = introSession();

/** The session of the person whose device values these are. All callers without such values share one session. */
export function activityIntroSession(deviceValues?: DeviceValues | null): IntroSession {
  if (!deviceValues) return withoutDevice;
  const session = sessions.get(deviceValues) ?? introSession();
  sessions.set(deviceValues, session);
  return session;
}

function introSession(): IntroSession {
  const shown = new Set<string>();
  return { has: (kind) => shown.has(kind), mark: (kind) => void shown.add(kind) };
}
