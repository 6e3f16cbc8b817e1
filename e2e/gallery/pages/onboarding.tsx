/*
 * Walks through the onboarding with all answers kept in component state. The address chooses the
 * first step, name and error; from then on the pages move only through go, which replaces the
 * steps that need an account. The transition receives the current step and calls page to draw it,
 * and every question page shares the same answers.
 */
import { useState } from 'react';
import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import {
  nextOnboardingStep,
  type OnboardingStep,
  onboardingOrder,
  previousOnboardingStep,
} from '@/features/onboarding/contract/steps';
import { OnboardingCelebration } from '@/features/onboarding/pages/OnboardingCelebration';
import { OnboardingFlowTransition } from '@/features/onboarding/pages/OnboardingFlowTransition';
import { OnboardingNotifications } from '@/features/onboarding/pages/OnboardingNotifications';
import { OnboardingQuestionsScreen } from '@/features/onboarding/pages/OnboardingQuestionsScreen';
import { WelcomeScreen } from '@/features/onboarding/pages/WelcomeScreen';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Answers = Pick<OnboardingQuestionsProps, 'name' | 'avatar' | 'photoDraft' | 'gender' | 'birthday'>;

/**
 * Read once when the module loads, so a changed query needs a reload to count.
 */
const settings = new URLSearchParams(location.search);
/**
 * Searching the known steps gives a typed value and turns a missing or misspelt step into
 * undefined, for which the state below takes 'welcome'.
 */
const first = onboardingOrder.find((step) => step === settings.get('step'));

/**
 * The pages of the onboarding that need no account, one after another. What somebody answers stays in this window.
 * An address such as `/?step=photo&problem=1#onboarding` begins further on, with something that went wrong.
 */
export default function Onboarding() {
  const [step, setStep] = useState<OnboardingStep>(first ?? 'welcome');
  const [answers, setAnswers] = useState<Answers>({ name: settings.get('name') ?? '' });
  const [picking, setPicking] = useState(false);
  const [error, setError] = useState(
    settings.has('problem') ? 'Не получилось сохранить. Попробуй ещё раз.' : '',
  );
  // Merges into the latest answers through an updater, so two setters called in the same event
  // both keep their part.
  const answer = (part: Partial<Answers>) => setAnswers((before) => ({ ...before, ...part }));
  // Signing in and pairing have no page here, so a move to 'auth' or 'pair' lands on
  // 'notifications'. A move to 'profile' passes unchanged.
  const go = (next: OnboardingStep) => setStep(next === 'auth' || next === 'pair' ? 'notifications' : next);
  // Goes through go as well, so stepping back cannot reach 'auth' or 'pair' either. Where there is
  // no previous step it falls back to 'celebration'.
  const back = () => go(previousOnboardingStep(step) ?? 'celebration');
  const problem = error ? (
    <Txt role="alert" size={12} color={C.ember} style={{ lineHeight: 20, marginTop: 14 }}>
      {error}
    </Txt>
  ) : null;

  // Takes the step as an argument and does not read the state, so that the transition decides
  // which step is drawn.
  const page = (shown: OnboardingStep) => {
    if (shown === 'welcome') {
      return (
        <WelcomeScreen onStart={() => go('profile')} onLogin={() => go('notifications')} error={error} />
      );
    }
    if (shown === 'celebration') {
      return <OnboardingCelebration onContinue={() => go('notifications')} onBack={back} problem={problem} />;
    }
    // Finishing here leads to the celebration, and continuing there leads back here, so the walk
    // has no end that leaves the page.
    if (shown === 'notifications') {
      return <OnboardingNotifications busy={false} onDone={() => go('celebration')} problem={problem} />;
    }
    // Whatever step is left is a question; the screen tells them apart by its step prop.
    return (
      <OnboardingQuestionsScreen
        {...answers}
        step={shown}
        setName={(name) => answer({ name })}
        setAvatar={(avatar) => answer({ avatar: avatar ?? null })}
        setPhotoDraft={(photoDraft) => answer({ photoDraft })}
        setGender={(gender) => answer({ gender })}
        setBirthday={(birthday) => answer({ birthday })}
        profilePicking={picking}
        setProfilePicking={setPicking}
        back={back}
        setStep={go}
        completeQuestions={() => go(nextOnboardingStep('features'))}
        setError={setError}
        problem={problem}
        pairScreen={null}
      />
    );
  };
  return <OnboardingFlowTransition step={step} authInFlow render={page} />;
}
