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
  /** Where a sign-in page sends the person back to. */
  redirectAddress: string;
  /**
   * Gives the address that the person came back with, where the browser tells. Otherwise they may have closed the
   * page, or come back later by a link.
   */
  openAuthPage(address: string): Promise<string | undefined>;
  now?(): DeviceTime;
};

const RETRY_AFTER = 400;

/** Every way to sign in or up. A new session reaches the account through the cloud client. */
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
   * Whose code is on its way. Kept as long as the application is open, and never stored. `claims` when their account
   * may be there already without this password, since an answer got lost.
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

  /** Unlike a second mail for the sign-up, it also comes when the address has been confirmed meanwhile. */
  const mailCode = async (email: string) =>
    askForMail(auth().signInWithOtp({ email, options: { emailRedirectTo } }));

  return {
    /** "confirmation" when the sign-up was never finished, perhaps on another device: its code is on its way now. */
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
      // The service doesn't always say that an address is taken: its user has no way to sign in then.
      if (!known && data.user?.identities?.length !== 0) return confirmationOf();
      try {
        await passwordSignIn(address, password);
        return undefined;
      } catch (refusal) {
        if (!again || failureCode(refusal) !== 'invalid_credentials') throw refusal;
        // The answer to the code got lost before this account had a password. It takes another code.
        await mailCode(address);
        return confirmationOf(true);
      }
    },

    /**
     * The address may have been signed up before, by somebody who only claimed that it is theirs. So whatever
     * password it had goes with the code, and that of the person who brings the code takes its place.
     *
     * The password of a sign-up that somebody has finished elsewhere meanwhile is an old one, and sets nothing.
     *
     * @param typed when the application was opened anew and has forgotten it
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
        // A code works once. When the last answer got lost, the password is there all the same.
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

    /** Ends without a failure, and without a session, while it is open whether the person will come back. */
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
        // After a sign-in the onboarding still reads it.
        if (failed) await storage.removeItem(OAUTH_HANDOFF_KEY).catch(() => {});
      }
    },

    isSocialReturn: (link: string): boolean => placeOf(link) === redirectAddress,

    /** Signs in whoever comes back by a link. An old link, which some phones bring again, does nothing. */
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
