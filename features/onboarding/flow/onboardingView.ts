import { matchesLogin } from './onboardingDraft';
import type { OnboardingScreenName } from './onboardingServices';
import { draftKeyOf, isAccountLoading, isRestored, type OnboardingState, ownerOf } from './onboardingState';

/**
 * Whether the current page stays visible, under a loading veil, while an account is being loaded. It stays if the
 * person is signing in on that page. After any other change of the account it would show somebody else's answers.
 */
export function retainLoadingScreen(
  restoredFor: string,
  draftKey: string,
  owner: string | undefined,
  adopting: string | undefined,
  preparedEmail: string | undefined,
  sessionEmail: string | undefined,
): boolean {
  if (restoredFor === draftKey) return true;
  if (owner && owner === adopting) return true;
  return Boolean(preparedEmail) && (!owner || matchesLogin(preparedEmail, sessionEmail));
}

export type OnboardingView = {
  /**
   * "application": the onboarding is over. "cover": nothing can be shown yet. "flow": the page of the step.
   * The others say what has failed, and offer to try again.
   */
  shows: 'application' | 'cover' | 'flow' | 'restore failed' | 'account failed' | 'profile failed';
  /** The account, or the person's draft, is still being loaded. */
  loading: boolean;
  retained: boolean;
};

export function onboardingView(state: OnboardingState): OnboardingView {
  const { account, restoreMessage } = state;
  const { session, snapshot, error } = account;
  const owner = ownerOf(account);
  const draftKey = draftKeyOf(state);
  const restored = isRestored(state);
  const accountLoading = isAccountLoading(account);
  const profileFailed = Boolean(owner && !snapshot && !accountLoading);
  const loading = !profileFailed && !restoreMessage && (!restored || accountLoading);
  const retained = retainLoadingScreen(
    state.restoredFor,
    draftKey,
    owner,
    // While a new account takes over the answers from before the sign-up (`adopting`), their pages stay visible, unless
    // pages with another `flowKey` have replaced them already.
    state.flowKey === draftKey ? undefined : state.adopting,
    state.preparedEmail,
    session?.user.email,
  );

  const shows = () => {
    if (restoreMessage) return 'restore failed';
    if (profileFailed) return 'profile failed';
    if (state.finished && restored) return 'application';
    if (accountLoading && error) return 'account failed';
    return loading && !(state.opened && retained) ? 'cover' : 'flow';
  };
  return { shows: shows(), loading, retained };
}

export function onboardingScreenName({ step, login }: OnboardingState): OnboardingScreenName {
  if (step !== 'auth') return `onboarding_${step}`;
  return login ? 'login' : 'signup';
}
