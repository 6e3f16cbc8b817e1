import { failureCode } from '@/cloud/client/sessionValidity';
import type { PasswordRecovery } from '@/cloud/signIn/passwordRecovery';
import type { AuthPage } from '@/features/onboarding/contract/pageProps';
import type { OnboardingCore } from './onboardingCore';
import type { OnboardingServices } from './onboardingServices';

/**
 * What the sign-in pages can do. They show the failures themselves. Before every attempt the answers are stored:
 * the account that comes of it finds them, also after a restart.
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

  /** With an address that has an account it signs in, so a wrong password means that the address is taken. */
  const signUp = (email: string, password: string) =>
    signIn.passwordSignUp(email, password).catch((failure) => {
      throw failureCode(failure) === 'invalid_credentials' ? new Error('email_exists') : failure;
    });

  return {
    onProgress(authPage: AuthPage, email: string): void {
      const { step, authPage: before } = state.get();
      if (step !== 'auth') return;
      // What was said on one page is not about the next.
      state.change({ authPage, email, ...(authPage !== before && { error: '' }) });
    },

    /** To somebody without an account the questions come first. */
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
