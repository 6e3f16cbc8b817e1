import { failureCode } from '@/cloud/client/sessionValidity';
import type { PasswordRecovery } from '@/cloud/signIn/passwordRecovery';
import type { AuthPage } from '@/features/onboarding/contract/pageProps';
import type { OnboardingCore } from './onboardingCore';
import type { OnboardingServices } from './onboardingServices';

/**
 * The actions of the sign-in pages. They throw, and the pages show the failure. Before every attempt the person's
 * answers are stored on the device, so that the new account gets them, also after a restart.
 */
export function createSignInActions(
  { state, currentOwner, go, saveDraft }: OnboardingCore,
  { signIn, trackAnalyticsMilestone }: OnboardingServices,
) {
  let recovery: PasswordRecovery | undefined;

  function requireSignedOut(): void {
    if (currentOwner()) throw new Error('ACCOUNT_CHANGED');
  }

  async function prepareAuthentication(typed: string): Promise<void> {
    requireSignedOut();
    const email = typed.trim().toLowerCase();
    await saveDraft({ step: 'auth', email, error: '' });
    requireSignedOut();
    state.change({ preparedEmail: email });
  }

  async function authenticate(
    email: string,
    attempt: () => Promise<unknown>,
  ): Promise<'confirmation' | undefined> {
    await prepareAuthentication(email);
    let signedIn = false;
    try {
      const waits = (await attempt()) === 'confirmation';
      signedIn = !waits;
      return waits ? 'confirmation' : undefined;
    } finally {
      if (signedIn) trackAnalyticsMilestone('auth_succeeded');
      else state.change({ preparedEmail: undefined });
    }
  }

  const currentRecovery = () => {
    recovery ??= signIn.createPasswordRecovery();
    return recovery;
  };

  const registers = () => {
    const { login, signupReady } = state.get();
    return signupReady && !login;
  };

  /** `passwordSignUp` signs in if the address has an account. So a wrong password means that the address is taken. */
  const signUp = (email: string, password: string) =>
    signIn.passwordSignUp(email, password).catch((failure) => {
      throw failureCode(failure) === 'invalid_credentials' ? new Error('email_exists') : failure;
    });

  return {
    onProgress(authPage: AuthPage, email: string): void {
      const { step, authPage: before } = state.get();
      if (step !== 'auth') return;
      // The error of one page says nothing about the next page.
      state.change({ authPage, email, ...(authPage !== before && { error: '' }) });
    },

    /** Switches between signing in and signing up. Somebody who signs up answers the questions first. */
    onToggle(): void {
      const { login, signupReady } = state.get();
      if (login && !signupReady) go('profile', { login: false, authPage: 'choice' });
      else state.change({ login: !login, authPage: 'choice', error: '' });
    },

    onAuthenticate(email: string, password: string): Promise<'confirmation' | undefined> {
      const attempt = registers() ? signUp : signIn.passwordSignIn;
      return authenticate(email, () => attempt(email, password));
    },

    async onConfirmEmail(email: string, code: string, password?: string): Promise<void> {
      await authenticate(email, () => signIn.confirmSignupEmail(email, code, password));
    },

    async onSocialAuthenticate(provider: 'google'): Promise<void> {
      await saveDraft({ error: '' });
      await signIn.socialSignIn(provider, registers() ? 'signup' : 'login');
    },

    onTelegramSession: prepareAuthentication,
    onResendEmail: signIn.resendSignupEmail,

    async onRequestRecovery(email: string): Promise<boolean> {
      await saveDraft();
      return currentRecovery().request(email);
    },

    async onResetPassword(email: string, code: string, password: string): Promise<void> {
      await currentRecovery().reset(email, code, password);
      state.change({ login: true, authPage: 'email' });
    },

    onCancelRecovery(): void {
      recovery?.clear();
      recovery = undefined;
    },
  };
}
