import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import type { AccountProfile } from '@/domain/records/account';

/**
 * Signing in with Google leads out of the application, and possibly through a restart. This record says whether the
 * person was signing up or logging in when they left.
 */
export type OAuthHandoff = {
  version: 1;
  provider: OAuthProvider;
  intent: OAuthIntent;
  startedAt: DeviceTime;
};

export type OAuthProvider = 'google';
export type OAuthIntent = 'signup' | 'login';

export const OAUTH_HANDOFF_KEY = 'kernomo-oauth-handoff-v1';

const MINUTE = 60_000;

/** The sign-in service's own name for the provider. */
export const oauthProviderId = (_provider: OAuthProvider) => 'google' as const;

/** The stored record, unless it is too old to be about this sign-in. */
export function oauthHandoffFrom(
  text: string | null | undefined,
  now = deviceNow(),
): OAuthHandoff | undefined {
  try {
    const { version, provider, intent, startedAt } = JSON.parse(text || 'null');
    const known = version === 1 && provider === 'google' && (intent === 'signup' || intent === 'login');
    const age = Number.isFinite(startedAt) ? timeSince(startedAt, now) : Infinity;
    const recent = age >= -MINUTE && age <= 30 * MINUTE;
    return known && recent ? { version, provider, intent, startedAt } : undefined;
  } catch {
    return undefined;
  }
}

/** What somebody has answered before they had an account. */
export type SignupDraft = {
  name?: string;
  gender?: unknown;
  avatar?: unknown;
  photoDraft?: unknown;
  birthday?: unknown;
  living?: unknown;
  signupReady?: boolean;
  login?: boolean;
};

type Profile = Pick<AccountProfile, 'setup_step' | 'nickname' | 'avatar' | 'gender' | 'birthday' | 'living'>;

export function hasOnboardingAnswers(draft: SignupDraft | null | undefined): boolean {
  if (!draft) return false;
  const { name, gender, avatar, photoDraft, birthday, living, signupReady } = draft;
  return Boolean(name?.trim() || gender || avatar || photoDraft || birthday || living || signupReady);
}

/** Answers from before the sign-up may fill an untouched account, and never change one. */
export function canAdoptSignupDraft(
  profile: Profile,
  paired: boolean,
  ownDraft?: SignupDraft | null,
): boolean {
  const { setup_step, nickname, avatar, gender, birthday, living } = profile;
  const untouched = setup_step === 'profile' && !(nickname || avatar || gender || birthday || living);
  return untouched && !paired && !hasOnboardingAnswers(ownDraft);
}

/**
 * Whether the answers that a person gave before they signed up with Google are taken over into their new account.
 *
 * @param callbackEntry whether Google's page leads back to this very application
 * @param providers how the account can be signed in to
 * @param draft the answers given while nobody was signed in
 */
export function canAdoptOAuthDraft(
  handoff: OAuthHandoff | null | undefined,
  callbackEntry: boolean,
  providers: readonly string[],
  profile: Profile,
  paired: boolean,
  draft: SignupDraft | null | undefined,
  ownDraft?: SignupDraft | null,
): boolean {
  if (!handoff || !callbackEntry || handoff.intent !== 'signup') return false;
  if (!providers.includes(oauthProviderId(handoff.provider))) return false;
  const ready = draft?.signupReady && !draft.login && draft.name?.trim();
  return Boolean(ready) && canAdoptSignupDraft(profile, paired, ownDraft);
}
