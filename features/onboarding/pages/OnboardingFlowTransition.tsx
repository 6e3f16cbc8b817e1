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
  /** Whether the sign-up page counts as one of the steps, under their common progress bar. */
  authInFlow: boolean;
  render: (step: OnboardingStep) => ReactNode;
};

const inSequence: ReadonlySet<OnboardingStep> = new Set([...onboardingQuestions, 'celebration']);

/** Slides from page to page. The questions share one page with a progress bar, on which only the content changes. */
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
