/*
 * Draws the page of one onboarding step and connects it to the controller. Data goes down from
 * `state` into props, and the person's answers and presses come back through methods of `flow`, so
 * nothing is stored here. The welcome, celebration, sign-in and notification steps have pages of
 * their own, while the questions and the pairing share one screen.
 */
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ONBOARDING_TOTAL, type OnboardingStep, onboardingProgress } from './contract/steps';
import type { OnboardingController } from './flow/onboardingController';
import { type OnboardingState, shownPair } from './flow/onboardingState';
import { OnboardingCelebration } from './pages/OnboardingCelebration';
import { OnboardingNotifications } from './pages/OnboardingNotifications';
import { OnboardingQuestionsScreen } from './pages/OnboardingQuestionsScreen';
import { WelcomeScreen } from './pages/WelcomeScreen';
import { PairConnection } from './pairing/PairConnection';
import { AuthScreens } from './signIn/AuthScreens';

type Props = { step: OnboardingStep; flow: OnboardingController; state: OnboardingState };

/**
 * `step` is handed in by the transition's `render`, so the choice of page must go by this prop and
 * not by `state.step`.
 */
export function OnboardingStepPage({ step, flow, state }: Props) {
  const { account, answers, error, login, signupReady } = state;
  // An empty `error` gives null, so no empty alert takes up room. The welcome page gets the plain
  // text instead, and the sign-in pages get it in `notice`.
  const problem = error ? <Problem text={error} /> : null;
  const partner = account.snapshot?.pair?.partner?.nickname ?? undefined;

  switch (step) {
    case 'welcome':
      return <WelcomeScreen onStart={flow.begin} onLogin={flow.openSignIn} error={error} />;
    case 'celebration':
      return (
        <OnboardingCelebration
          signedIn={Boolean(account.session)}
          onBack={flow.back}
          onContinue={flow.startRegistration}
          problem={problem}
        />
      );
    case 'auth':
      // Props after the spread win over those of the same name in `flow.signIn`. `||` lets an
      // empty `error` or `email` fall through to the account's value, which `??` wouldn't do. The
      // progress is 6, the index of 'auth' in `onboardingOrder`, and is left out unless
      // `signupReady` is set.
      return (
        <AuthScreens
          {...flow.signIn}
          login={login}
          progress={signupReady ? onboardingProgress('auth') : undefined}
          notice={error || account.error}
          email={state.email || account.session?.user.email}
          initialPage={state.authPage}
          onBack={flow.back}
        />
      );
    case 'notifications':
      return (
        <OnboardingNotifications
          busy={state.busy || account.loading}
          onDone={flow.finishNotifications}
          problem={problem}
        />
      );
    default:
      // Serves 'profile', 'photo', 'birthday', 'features' and 'pair'. Each setter passes on one
      // field, which `flow.answer` merges into the others, and a missing avatar becomes null. The
      // partner's name comes from the account first, then from the pairing state, then from the
      // fixed word. 'pair' has index 7 of 8 counted steps, so its progress reads "7 / 8". Without
      // a session, `deferred` tells the pairing screen that the server can't be asked yet.
      return (
        <OnboardingQuestionsScreen
          {...answers}
          step={step}
          setName={(name) => flow.answer({ name })}
          setGender={(gender) => flow.answer({ gender })}
          setBirthday={(birthday) => flow.answer({ birthday })}
          setPhotoDraft={(photoDraft) => flow.answer({ photoDraft })}
          setAvatar={(avatar) => flow.answer({ avatar: avatar ?? null })}
          profilePicking={state.profilePicking}
          setProfilePicking={flow.setProfilePicking}
          back={flow.back}
          setStep={flow.go}
          completeQuestions={flow.completeQuestions}
          setError={flow.setError}
          problem={problem}
          pairScreen={
            <PairConnection
              name={answers.name}
              partnerName={partner ?? state.pair.partnerName ?? 'Партнёр'}
              pair={shownPair(state)}
              transport={{ ...flow.pairing.transport, deferred: !account.session }}
              onChange={flow.pairing.pairChanged}
              onContinue={flow.pairing.complete}
              onClose={flow.back}
              onProgress={flow.pairing.pairProgress}
              progress={`${onboardingProgress('pair')} / ${ONBOARDING_TOTAL}`}
              // With another choice, `pairCode` is the code of the person's own invitation.
              initialCode={state.pairChoice === 'join' ? state.pairCode : undefined}
              followed={{
                code: account.pendingCode,
                times: account.timesFollowed,
                drop: flow.pairing.dropInvitation,
              }}
              initialPage={state.pairPage}
              initialChoice={state.pairChoice}
              problem={problem}
            />
          }
        />
      );
  }
}

function Problem({ text }: { text: string }) {
  return (
    <Txt role="alert" size={12} color={C.ember} style={{ lineHeight: 20, marginTop: 14 }}>
      {text}
    </Txt>
  );
}
