/*
 * Declares, as types alone, what the onboarding needs from the rest of the application. Tasks and
 * actions receive these services as an argument, so they reach the account, sign-in, storage and
 * server calls through them.
 */
import type { Account } from '@/cloud/account/account';
import type { AccountState } from '@/cloud/account/accountCore';
import type { AccountServices } from '@/cloud/account/accountServices';
import type { createSignIn } from '@/cloud/signIn/signIn';
import type { OnboardingStep } from '@/features/onboarding/contract/steps';
import type { Lifecycle } from '@/platform/running/lifecycle';
import type { DeviceStorage } from '@/platform/storage/storageTypes';
import type { CloudCall } from '@/store/functionContract';

/**
 * A session without `snapshot` or `error` counts as still loading. `timesFollowed` is the key of
 * the task that opens the pairing step, so a new count starts it again even for the same code.
 */
export type AccountView = Pick<
  AccountState,
  | 'session'
  | 'resolved'
  | 'snapshot'
  | 'loading'
  | 'error'
  | 'authNotice'
  | 'deleted'
  | 'pendingCode'
  | 'timesFollowed'
>;

export type OnboardingAccount = { state(): AccountView } & Pick<
  Account,
  | 'subscribe'
  | 'refresh'
  | 'retrySession'
  | 'acceptSnapshot'
  | 'setPendingCode'
  | 'invite'
  | 'previewInvite'
  | 'acceptInvite'
  | 'signOut'
>;

export type OnboardingSignIn = Pick<
  ReturnType<typeof createSignIn>,
  | 'passwordSignIn'
  | 'passwordSignUp'
  | 'confirmSignupEmail'
  | 'resendSignupEmail'
  | 'createPasswordRecovery'
  | 'socialSignIn'
  | 'isSocialReturn'
  | 'finishSocialSignIn'
>;

/**
 * The step "auth" has no name of its own, because `login` decides between the first two. The step
 * "profile" becomes "onboarding_profile".
 */
export type OnboardingScreenName = 'login' | 'signup' | `onboarding_${Exclude<OnboardingStep, 'auth'>}`;

export type OnboardingServices = {
  account: OnboardingAccount;
  signIn: OnboardingSignIn;
  links: AccountServices['links'];
  call: CloudCall;
  uploadProfilePhoto(address: string, userId: string): Promise<string>;
  /** Whether people can come back to this application from Google's sign-in page. At present it is true everywhere. */
  oauthCallbackEntry: boolean;
  storage: DeviceStorage;
  /** Such as "Europe/Moscow". */
  timeZone(): string;
  /**
   * Returns the function that stops the watching. The delivering task hands it back from `start`,
   * and flushes again whenever the state becomes "active".
   */
  watchLifecycle(listener: (state: Lifecycle) => void): () => void;
  hideKeyboard(): void;
  /** Makes the main screen open with this tab. */
  saveBrowserTab(tab: 'games'): void;
  trackAnalyticsScreen(name: OnboardingScreenName): void;
  trackAnalyticsMilestone(kind: 'auth_succeeded' | 'onboarding_completed'): void;
};
