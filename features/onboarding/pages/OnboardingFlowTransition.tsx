import { type ReactNode, useEffect } from 'react';
import {
  type OnboardingStep,
  onboardingProgress,
  onboardingQuestions,
} from '@/features/onboarding/contract/steps';
import { preloadImage } from '@/platform/files/preloadImage';
import { mascotArt } from '@/ui/icons/mascotArt';
import { PageTransition } from './PageTransition';
import { ProgressSequence } from './ProgressSequence';

type Props = {
  step: OnboardingStep;
  /** Creating an account is a step among the others. */
  authInFlow: boolean;
  /** The page of a step. */
  render: (step: OnboardingStep) => ReactNode;
};

const inSequence: ReadonlySet<OnboardingStep> = new Set([...onboardingQuestions, 'celebration']);

/** The pages one after another. The questions share one that stays, with a progress bar at the top. */
export function OnboardingFlowTransition({ step, authInFlow, render }: Props) {
  useEffect(() => {
    preloadImage(mascotArt.hand);
    preloadImage(mascotArt.welcome);
  }, []);

  const sequence = inSequence.has(step) || (step === 'auth' && authInFlow);
  return (
    <PageTransition
      sceneKey={sequence ? 'setup' : step}
      order={onboardingProgress(step)}
      forwardFrom={sequence ? 'auth' : undefined}
    >
      {sequence ? <ProgressSequence step={step} render={render} /> : render(step)}
    </PageTransition>
  );
}
