/*
 * Decides whether the application or a part of the onboarding is on the screen. The outer
 * component reads the account from its hook and hands it down as a prop, so the inner one also
 * works with another account and other services. The state from `useOnboarding` goes through
 * `onboardingView`, whose answer picks one branch of the switch. What the person does goes back
 * through the methods of `flow`.
 */
import type { ReactNode } from 'react';
import { type AccountContextValue, useAccount } from '@/cloud/account/useAccount';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import type { OnboardingServices } from './flow/onboardingServices';
import { onboardingView } from './flow/onboardingView';
import { useOnboarding } from './flow/useOnboarding';
import { AccountFailure, ProfileFailure, RestoreFailure } from './OnboardingFailure';
import { OnboardingStepPage } from './OnboardingStepPage';
import { OnboardingFlowTransition } from './pages/OnboardingFlowTransition';
import { SignOutSheet } from './profile/SignOutSheet';

/** Shows the application only to somebody with an account, a name and a pair. Others see the onboarding first. */
export function CloudOnboardingFlow({ children }: { children: ReactNode }) {
  return <CloudOnboardingController account={useAccount()}>{children}</CloudOnboardingController>;
}

type Props = {
  children: ReactNode;
  account: AccountContextValue;
  /** Services to use in place of this device's own ones, such as another storage. */
  services?: Partial<OnboardingServices>;
};

export function CloudOnboardingController({ children, account, services }: Props) {
  const { flow, state } = useOnboarding(account, services);
  const { shows, loading } = onboardingView(state);
  const { leaving, busy, error } = state;
  // While nobody is leaving, this is falsy and the sheet isn't drawn. Only the branches 'profile
  // failed' and 'flow' include it, so `leaving` has no visible effect in the others.
  const question = leaving && (
    <SignOutSheet busy={busy} error={error} onSignOut={flow.returnToSignIn} onClose={flow.stay} />
  );

  switch (shows) {
    case 'application':
      return (
        <LoadingOverlay visible={loading} startup={!state.opened}>
          {children}
        </LoadingOverlay>
      );
    case 'restore failed':
      return <RestoreFailure flow={flow} state={state} />;
    case 'account failed':
      return <AccountFailure flow={flow} state={state} />;
    case 'profile failed':
      return (
        <>
          <ProfileFailure flow={flow} state={state} />
          {question}
        </>
      );
    case 'cover':
      return <LoadingOverlay visible startup />;
    case 'flow':
      // A new `state.flowKey` makes React mount the transition afresh, which drops the local state
      // of it and of the pages below. `render` draws the step that it is handed, and not
      // `state.step`.
      return (
        <LoadingOverlay visible={loading || state.busy}>
          <OnboardingFlowTransition
            key={state.flowKey}
            step={state.step}
            authInFlow={state.signupReady}
            render={(step) => <OnboardingStepPage step={step} flow={flow} state={state} />}
          />
          {question}
        </LoadingOverlay>
      );
  }
}
