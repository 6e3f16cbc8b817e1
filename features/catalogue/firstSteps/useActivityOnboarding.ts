import { useEffect, useState } from 'react';
import { useHasPartner } from '@/cloud/account/useAccount';
import { createSteady } from '@/domain/base/sameContent';
import { useNow } from '@/platform/running/useNow';
import { currentMood } from '@/store/moods/currentMood';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';
import {
  type ActivityOnboardingRecord,
  activityOnboardingKey,
  activityOnboardingSteps,
  type FirstSteps,
  markFirstStep,
  readActivityOnboarding,
} from './activityOnboarding';

export type ActivityOnboardingState = {
  /** Whether the steps that are stored on this device have been read. */
  ready: boolean;
  steps: FirstSteps;
  /** The server has this person's answers to the questionnaire. */
  profile: boolean;
  mark(step: keyof ActivityOnboardingRecord): void;
};

/** Which of the four first steps this person has taken. */
export function useActivityOnboarding(): ActivityOnboardingState {
  const { state, deviceValues } = useApp();
  const paired = useHasPartner();
  const stored = useDeviceValue(deviceValues, activityOnboardingKey);
  const now = useNow();

  const ready = stored !== undefined;
  const record = readActivityOnboarding(stored);
  const profile = useSync(({ confirmedState }) =>
    Boolean(confirmedState.personalNuances[state.activePerson]),
  );
  const moodToday = Boolean(currentMood(state, state.activePerson, now));

  // Equal steps stay the same object: a new one would have the whole main screen drawn again.
  const [steady] = useState(createSteady<FirstSteps>);
  const steps = steady(activityOnboardingSteps(paired, profile, moodToday, record));

  const moodIsNews = ready && moodToday && !record.mood;
  const justCompleted = paired && profile && moodToday && record.spark && !record.completed;
  useEffect(() => {
    if (moodIsNews) markFirstStep(deviceValues, 'mood');
    if (justCompleted) markFirstStep(deviceValues, 'completed');
  }, [moodIsNews, justCompleted, deviceValues]);

  return { ready, steps, profile, mark: (step) => void markFirstStep(deviceValues, step) };
}
