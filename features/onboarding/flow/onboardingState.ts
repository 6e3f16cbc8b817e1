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

/** Where a person stands, and what they have said. All of it is kept in the draft. */
export type OnboardingProgress = {
  step: OnboardingStep;
  login: boolean;
  /** The questions are answered. From here on signing up counts as one of the steps. */
  signupReady: boolean;
  answers: OnboardingAnswers;
  pair: PairStatus;
  pairPage?: PairPage;
  pairChoice?: PairChoice;
  /** Typed, from a link, or of the person's own invitation. */
  pairCode: string;
  authPage: AuthPage;
  email: string;
};

export type OnboardingState = OnboardingProgress & {
  account: AccountView;
  /** Nothing more to ask: the application is open. */
  finished: boolean;
  /** The key of the draft that all this was restored from, or is written to. */
  restoredFor: string;
  restoreAttempt: number;
  restoreMessage: string;
  /** Something runs that everything else has to wait for. */
  busy: boolean;
  error: string;
  profilePicking: boolean;
  /** The account is being loaded once more because the person asked for it. */
  reloading: boolean;
  /** The address with which somebody is signing in from one of our pages. */
  preparedEmail?: string;
  /** The user into whose new account the answers are being taken over. */
  adopting?: string;
  /** The arrow would lead out of the account: the person is asked whether they want that. */
  leaving: boolean;
  /** Somebody has signed out, and can sign in again or differently. */
  returning: boolean;
  /** The first picture of the application has been shown. */
  opened: boolean;
  /** The link with which somebody has come back from signing in elsewhere, as on Google's page. */
  returnLink?: string;
  /** Another key: the pages begin anew, without a transition. */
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

/** Still on its way: the session, the account, or both. */
export const isAccountLoading = ({ resolved, loading, session, snapshot, error }: AccountView): boolean =>
  !resolved || loading || Boolean(session && !snapshot && !error);

/** Whether somebody is signed in, and if so, who they are. */
export const isAccountKnown = (account: AccountView): boolean =>
  !isAccountLoading(account) && Boolean(account.snapshot || !account.session);

/** The invitation that the person has followed. Somebody with a partner has no use for it. */
export const followedCode = ({ snapshot, pendingCode }: AccountView): string =>
  snapshot?.pair?.connected ? '' : pendingCode;

/** The draft as it is stored, or nothing if it couldn't be read again. */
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

/** Where the person stands on the way to a partner, as far as the account knows. */
export function pairOf({ pair }: AccountSnapshot): PairStatus {
  if (!pair) return { status: 'solo' };
  const status = pair.connected ? 'connected' : 'waiting';
  return { status, partnerName: pair.partner?.nickname ?? undefined };
}

/** What the pairing screen is to show. */
export function shownPair({ account, pair, pairChoice, pairCode }: OnboardingState): PairStatus {
  const { session, snapshot } = account;
  const invitation = currentInvitation(snapshot?.invitation, snapshot?.pair);
  if (invitation) return pairChoice === 'join' ? pair : invitationPair(invitation);
  return session && pairChoice === 'invite' && pairCode ? { ...pair, code: pairCode } : pair;
}
