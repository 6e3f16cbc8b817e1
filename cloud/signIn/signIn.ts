import type { SupabaseClient } from '@supabase/supabase-js';
import { type CloudProject, serverAddress, withoutSlash } from '@/cloud/client/cloudProject';
import { failureCode } from '@/cloud/client/sessionValidity';
import { type DeviceTime, deviceNow } from '@/domain/base/clocks';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { askForMail, cleanEmail, isOnItsWay, mailFailure, orThrow } from './authResult';
import {
  OAUTH_HANDOFF_KEY,
  type OAuthHandoff,
  type OAuthIntent,
  type OAuthProvider,
  oauthHandoffFrom,
  oauthProviderId,
} from './oauthHandoff';
import { createPasswordByCode } from './passwordByCode';
import { createPasswordRecovery } from './passwordRecovery';

export type SignInServices = {
  getCloudClient(): SupabaseClient | undefined;
  createTemporaryAuthClient(): SupabaseClient;
  project: CloudProject;
  storage: KeyValueStore;
  /** The web application, to which the links in mails lead. */
  webAddress: string;
  redirectAddress: string;
  /**
   * Opens a sign-in page. Answers the address with which the person came back, or undefined: then they have closed the
   * page, or will come back later by a link.
   */
  openAuthPage(address: string): Promise<string | undefined>;
  now?(): DeviceTime;
};

const RETRY_AFTER = 400;

/** Every way to sign in or up. None returns the new session: `createAccountSession` gets it from the cloud client. */
export function createSignIn(services: SignInServices) {
  const { getCloudClient, storage, redirectAddress, now = deviceNow } = services;
  const emailRedirectTo = withoutSlash(services.webAddress);

  function auth(): SupabaseClient['auth'] {
    const client = getCloudClient();
    if (!client) throw new Error('CLOUD_NOT_CONFIGURED');
    return client.auth;
  }

  async function requireSignedOut(): Promise<void> {
    const { data } = await orThrow(auth().getSession());
    if (data.session) throw new Error('ACCOUNT_CHANGED');
  }

  const codeServices = {
    requireSignedOut,
    createTemporaryAuthClient: services.createTemporaryAuthClient,
    now,
  };
  const confirmation = createPasswordByCode({ ...codeServices, type: 'email' });
  /**
   * The address to which a code was mailed, and the password that was chosen for it. Kept only in memory. `claims` is
   * true when the person typed a code, but the server's reply got lost.
   */
  let signedUp: { email: string; password: string; claims?: boolean } | undefined;

  async function passwordSignIn(email: string, password: string): Promise<void> {
    const attempt = () => auth().signInWithPassword({ email: cleanEmail(email), password });
    let { error } = await attempt();
    if (isTransportFailure(error)) {
      await new Promise((resolve) => setTimeout(resolve, RETRY_AFTER));
      ({ error } = await attempt());
    }
    if (error) throw error;
  }

  const redeem = (returned: string) =>
    orThrow(auth().exchangeCodeForSession(codeIn(returned, redirectAddress)));

  /**
   * Mails a code that signs the person in. It can also finish their sign-up, and comes even if the address has
   * been confirmed meanwhile.
   */
  const mailCode = async (email: string) =>
    askForMail(auth().signInWithOtp({ email, options: { emailRedirectTo } }));

  return {
    /** "confirmation" when the sign-up was never finished: a code to finish it is on its way now. */
    async passwordSignIn(email: string, password: string): Promise<'confirmation' | undefined> {
      try {
        await passwordSignIn(email, password);
        return undefined;
      } catch (refusal) {
        if (failureCode(refusal) !== 'email_not_confirmed') throw refusal;
        const address = cleanEmail(email);
        await mailCode(address);
        signedUp = { email: address, password };
        return 'confirmation';
      }
    },

    /** "confirmation" when a code was mailed that the person has to type first. */
    async passwordSignUp(email: string, password: string): Promise<'confirmation' | undefined> {
      await requireSignedOut();
      const address = cleanEmail(email);
      const again = signedUp?.email === address;
      const confirmationOf = (claims?: boolean) => {
        signedUp = { email: address, password, claims };
        return 'confirmation' as const;
      };
      const { data, error } = await auth().signUp({ email: address, password, options: { emailRedirectTo } });
      if (isOnItsWay(error)) return confirmationOf();
      const known = error?.code === 'user_already_exists' || error?.code === 'email_exists';
      if (error && !known) throw mailFailure(error);
      if (data.session) return undefined;
      // For a taken address, the service may also answer with a user that has no `identities`, instead of an error.
      if (!known && data.user?.identities?.length !== 0) return confirmationOf();
      try {
        await passwordSignIn(address, password);
        return undefined;
      } catch (refusal) {
        if (!again || failureCode(refusal) !== 'invalid_credentials') throw refusal;
        // The person has confirmed the address by a code, but the server's reply got lost before the password was set.
        // To set it now, they need another code.
        await mailCode(address);
        return confirmationOf(true);
      }
    },

    /**
     * Finishes a sign-up with the mailed code. Somebody else may have signed up with this address before, and chosen a
     * password. So the server drops that password, and the one of the person with the code is set.
     *
     * When the sign-up was finished on another device meanwhile, the account keeps the password that it got there.
     *
     * @param typed the password, which the person types again if the application was restarted since the sign-up
     */
    async confirmSignupEmail(email: string, typedCode: string, typed?: string): Promise<void> {
      const [address, code] = [cleanEmail(email), typedCode.trim()];
      const own = signedUp?.email === address ? signedUp : undefined;
      const password = typed ?? own?.password;
      await requireSignedOut();
      if (!password) {
        await orThrow(auth().verifyOtp({ type: 'email', email: address, token: code }));
        return;
      }
      try {
        const session = await confirmation.set(address, code, password, typed === undefined && !own?.claims);
        if (session) {
          await orThrow(auth().setSession(session));
          return;
        }
      } catch (failure) {
        if (own && isTransportFailure(failure as Error)) own.claims = true;
        if (!['otp_expired', 'same_password'].includes(failureCode(failure))) throw failure;
        // A code works only once. It may have worked before, and set the password, but the answer got lost. So the
        // password is tried.
        if ((await auth().signInWithPassword({ email: address, password })).error) throw failure;
        return;
      }
      await passwordSignIn(address, password);
    },

    resendSignupEmail: (email: string) => mailCode(cleanEmail(email)),

    createPasswordRecovery: () => createPasswordRecovery({ ...codeServices, redirectTo: emailRedirectTo }),

    async requestEmailCode(email: string): Promise<void> {
      await mailCode(cleanEmail(email));
    },

    async verifyEmailCode(email: string, code: string): Promise<void> {
      await orThrow(auth().verifyOtp({ type: 'email', email: cleanEmail(email), token: code.trim() }));
    },

    /**
     * Signs in by the provider's page. When that page is left without an answer, this ends without a session or an
     * error.
     */
    async socialSignIn(provider: OAuthProvider, intent: OAuthIntent): Promise<void> {
      await requireSignedOut();
      const handoff: OAuthHandoff = { version: 1, provider, intent, startedAt: now() };
      await storage.setItem(OAUTH_HANDOFF_KEY, JSON.stringify(handoff));
      let failed = true;
      try {
        const { data } = await orThrow(
          auth().signInWithOAuth({
            provider: oauthProviderId(provider),
            options: {
              redirectTo: redirectAddress,
              skipBrowserRedirect: true,
              queryParams: { prompt: 'select_account' },
            },
          }),
        );
        if (!data.url) throw new Error('AUTH_CALLBACK_FAILED');
        const returned = await services.openAuthPage(serverAddress(services.project, data.url));
        if (returned !== undefined) await redeem(returned);
        failed = false;
      } finally {
        // After a sign-in, `handoff` stays in the storage, since the onboarding reads it.
        if (failed) await storage.removeItem(OAUTH_HANDOFF_KEY).catch(() => {});
      }
    },

    isSocialReturn: (link: string): boolean => placeOf(link) === redirectAddress,

    /** Signs in a person who comes back by a link. Some phones open an old link once more, which does nothing. */
    async finishSocialSignIn(link: string): Promise<void> {
      if (!oauthHandoffFrom(await storage.getItem(OAUTH_HANDOFF_KEY), now())) return;
      await requireSignedOut();
      try {
        await redeem(link);
      } catch (failure) {
        await storage.removeItem(OAUTH_HANDOFF_KEY).catch(() => {});
        throw failure;
      }
    },
  };
}

function isTransportFailure(error: { name: string; message: string; status?: number } | null): boolean {
  if (!error) return false;
  const unanswered = error.name === 'AuthRetryableFetchError' && (!error.status || error.status >= 500);
  return unanswered || /Network request failed|Failed to fetch|fetch failed/i.test(error.message);
}

const placeOf = (address: string) => address.split(/[?#]/)[0];

function codeIn(returned: string, redirectAddress: string): string {
  const [, query = ''] = returned.split(/[?#]/);
  const code = placeOf(returned) === redirectAddress && new URLSearchParams(query).get('code');
  if (!code) throw new Error('AUTH_CALLBACK_FAILED');
  return code;
}
