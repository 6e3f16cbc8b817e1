import { currentInvitation } from '@/cloud/client/accountSnapshot';
import { invitationPair } from '@/cloud/client/invitations';
import type { AccountSnapshot } from '@/domain/records/account';
import type { AuthPage, PairChoice, PairPage } from '@/features/onboarding/contract/pageProps';
import type { PairStatus } from '@/features/onboarding/contract/pairTransport';
import type { OnboardingStep } from '@/features/onboarding/contract/steps';
import {
  cloudOnboardingKey,
  type OnboardingAnswers,
  type OnboardingDraft,
  onboardingDraftFrom,
} from './onboardingDraft';
import type { AccountView } from './onboardingServices';

/** The step that a person has reached, and their answers. All of it is stored on the device, as the draft. */
export type OnboardingProgress = {
  step: OnboardingStep;
  login: boolean;
  /** The person has answered the questions and wants an account. */
  signupReady: boolean;
  answers: OnboardingAnswers;
  pair: PairStatus;
  pairPage?: PairPage;
  pairChoice?: PairChoice;
  /** The code of an invitation: one that was typed or came by a link, or that of the person's own invitation. */
  pairCode: string;
  authPage: AuthPage;
  email: string;
};

export type OnboardingState = OnboardingProgress & {
  account: AccountView;
  finished: boolean;
  /** The storage key of the draft to which this state belongs. For another account the state is restored anew. */
  restoredFor: string;
  restoreAttempt: number;
  restoreMessage: string;
  /** An action is running. No other one starts until it ends. */
  busy: boolean;
  error: string;
  profilePicking: boolean;
  /** The account is being loaded once more because the person asked for it. */
  reloading: boolean;
  /** The email address of the person who is signing in at this moment. */
  preparedEmail?: string;
  /** The id of a user with a new account, while it takes over the answers that were given before the sign-up. */
  adopting?: string;
  /** The person is being asked whether they want to sign out, after a press that leads out of their account. */
  leaving: boolean;
  /** Somebody has just signed out. They get the sign-in page next, and not the welcome page. */
  returning: boolean;
  /** The first loading since the start of the application is over, and a page has been shown. */
  opened: boolean;
  /** The link with which somebody has come back from signing in elsewhere, as on Google's page. */
  returnLink?: string;
  /** The React key of the pages. With another key they are mounted anew, without a transition. */
  flowKey: string;
};

export const noProgress: Omit<OnboardingProgress, 'email'> = {
  step: 'welcome',
  login: false,
  signupReady: false,
  answers: { name: '' },
  pair: { status: 'solo' },
  pairPage: undefined,
  pairChoice: undefined,
  pairCode: '',
  authPage: 'choice',
};

export const initialOnboarding = (account: AccountView): OnboardingState => ({
  ...noProgress,
  email: '',
  account,
  finished: false,
  restoredFor: '',
  restoreAttempt: 0,
  restoreMessage: '',
  busy: false,
  error: '',
  profilePicking: false,
  reloading: false,
  leaving: false,
  returning: false,
  opened: false,
  flowKey: '',
});

export const ownerOf = ({ session }: AccountView): string | undefined => session?.user.id;
export const draftKeyOf = ({ account }: OnboardingState): string => cloudOnboardingKey(ownerOf(account));
export const isRestored = (state: OnboardingState): boolean => state.restoredFor === draftKeyOf(state);

export const isAccountLoading = ({ resolved, loading, session, snapshot, error }: AccountView): boolean =>
  !resolved || loading || Boolean(session && !snapshot && !error);

/** Whether it is known if somebody is signed in and, in that case, what their account is. */
export const isAccountKnown = (account: AccountView): boolean =>
  !isAccountLoading(account) && Boolean(account.snapshot || !account.session);

/** The code of the invitation whose link the person has opened. Empty for somebody who has a partner already. */
export const followedCode = ({ snapshot, pendingCode }: AccountView): string =>
  snapshot?.pair?.connected ? '' : pendingCode;

export function draftText(progress: OnboardingProgress): string | undefined {
  const { answers, ...rest } = progress;
  const { step, login, signupReady, pair, pairPage, pairChoice, pairCode, authPage, email } = rest;
  const draft: OnboardingDraft = {
    version: 1,
    step,
    login,
    started: step !== 'welcome',
    signupReady,
    ...answers,
    pair,
    email,
    authPage,
    pairPage,
    pairChoice,
    pairCode,
  };
  const readable = onboardingDraftFrom(JSON.stringify(draft));
  return readable && JSON.stringify(readable);
}

export function pairOf({ pair }: AccountSnapshot): PairStatus {
  return pair?.connected
    ? { status: 'connected', partnerName: pair.partner?.nickname ?? undefined }
    : { status: 'solo' };
}

/**
 * What the pairing page shows: the person's own invitation, if it is valid and they don't want to type a partner's code.
 */
export function shownPair({ account, pair, pairChoice, pairCode }: OnboardingState): PairStatus {
  const { session, snapshot } = account;
  const invitation = currentInvitation(snapshot?.invitation, snapshot?.pair);
  if (invitation) return pairChoice === 'join' ? pair : invitationPair(invitation);
  return session && pairChoice === 'invite' && pairCode ? { ...pair, code: pairCode } : pair;
}
