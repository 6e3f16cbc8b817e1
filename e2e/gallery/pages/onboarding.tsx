import { useState } from 'react';
import { OnboardingButton } from '../../../features/onboarding/pages/OnboardingButton';
import { OnboardingFlowTransition } from '../../../features/onboarding/pages/OnboardingFlowTransition';
import { OnboardingPage } from '../../../features/onboarding/pages/OnboardingPage';
import { WelcomeScreen } from '../../../features/onboarding/pages/WelcomeScreen';
import {
  nextOnboardingStep,
  type OnboardingStep,
  onboardingOrder,
  onboardingProgress,
  previousOnboardingStep,
} from '../../../features/onboarding/steps';

/** Begins at the step in the address, as in `/?step=photo#onboarding`. */
const first = onboardingOrder.find((step) => step === new URLSearchParams(location.search).get('step'));

/** The pages of the way in, one after another. What somebody answers stays in this window. */
export default function Onboarding() {
  const [step, setStep] = useState<OnboardingStep>(first ?? 'welcome');
  return (
    <OnboardingFlowTransition
      step={step}
      authInFlow
      render={(shown) =>
        shown === 'welcome' ? (
          <WelcomeScreen onStart={() => setStep('profile')} onLogin={() => setStep('auth')} error="" />
        ) : (
          <OnboardingPage
            question={`Как тебя называет твой партнёр? ${shown}`}
            step={onboardingProgress(shown)}
            onBack={() => setStep(previousOnboardingStep(step) ?? 'pair')}
            footer={<OnboardingButton title="Дальше" onPress={() => setStep(nextOnboardingStep(step))} />}
          />
        )
      }
    />
  );
}
