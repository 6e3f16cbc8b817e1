import { fieldsOf } from '@/domain/base/shapes';
import { readDeviceJson } from '@/host/device/deviceValues';
import type { DeviceValues } from '@/store/storeContext';

export const activityOnboardingKey = 'activities-onboarding:v1';

/** What this device remembers of the first steps. Flags are set and never cleared. */
export type ActivityOnboardingRecord = { mood: boolean; spark: boolean; completed?: true };

export type FirstSteps = readonly [paired: boolean, nuances: boolean, mood: boolean, spark: boolean];

export function readActivityOnboarding(raw: string | null | undefined): ActivityOnboardingRecord {
  const { mood, spark, completed } = fieldsOf(readDeviceJson(raw));
  return { mood: mood === true, spark: spark === true, ...(completed === true && { completed }) };
}

/** Which steps are done. Once all four were, they stay done, although a mood only counts until the next morning. */
export function activityOnboardingSteps(
  paired: boolean,
  profile: boolean,
  moodToday: boolean,
  record: ActivityOnboardingRecord,
): FirstSteps {
  return record.completed ? [true, true, true, true] : [paired, profile, moodToday, record.spark];
}

export async function markFirstStep(values: DeviceValues, step: keyof ActivityOnboardingRecord) {
  await values.load(activityOnboardingKey).catch(() => {});
  const stored = values.get(activityOnboardingKey);
  // The stored record could not be read. Writing a new one would delete the steps that are noted there.
  if (stored === undefined) return;
  const record = readActivityOnboarding(stored);
  if (!record[step]) values.set(activityOnboardingKey, JSON.stringify({ ...record, [step]: true }));
}
