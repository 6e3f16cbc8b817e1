import { canAdoptOAuthDraft, canAdoptSignupDraft, type OAuthHandoff } from '@/cloud/signIn/oauthHandoff';
import { resumeOnboardingStep } from '@/features/onboarding/contract/steps';
import type { OnboardingCompletion } from './onboardingCompletion';
import { matchesLogin, type OnboardingAnswers, type OnboardingDraft } from './onboardingDraft';
import type { AccountView } from './onboardingServices';
import {
  followedCode,
  noProgress,
  type OnboardingProgress,
  type OnboardingState,
  pairOf,
} from './onboardingState';

/** What the device has stored about a person's onboarding. */
export type Remembered = {
  /** The draft of the person who is signed in. While nobody is signed in, the draft that belongs to no account. */
  own?: OnboardingDraft;
  /** The draft from before the person signed in. */
  anonymous?: OnboardingDraft;
  completion?: OnboardingCompletion;
  handoff?: OAuthHandoff;
};

/** The draft from before the sign-up, if the person who has signed in wrote it and their account is still empty. */
export function draftToAdopt(
  { session, snapshot }: AccountView,
  { own, anonymous, handoff }: Remembered,
  oauthCallbackEntry: boolean,
): OnboardingDraft | undefined {
  if (!session || !snapshot || !anonymous) return undefined;
  const { profile } = snapshot;
  const paired = Boolean(snapshot.pair);
  const { email, identities } = session.user;
  const providers = identities?.map(({ provider }) => provider) ?? [];
  const byGoogle = canAdoptOAuthDraft(
    handoff,
    oauthCallbackEntry,
    providers,
    profile,
    paired,
    anonymous,
    own,
  );
  const { step, signupReady, login, name } = anonymous;
  const byEmail =
    step === 'auth' && signupReady && !login && name.trim() && matchesLogin(anonymous.email, email);
  return byGoogle || (byEmail && canAdoptSignupDraft(profile, paired, own)) ? anonymous : undefined;
}

/** The progress with which a new account begins, with the answers of the draft from before the sign-up. */
export function adopted(state: OnboardingState, draft: OnboardingDraft): OnboardingProgress {
  return {
    step: state.step,
    login: false,
    signupReady: true,
    answers: answersOf(draft),
    pair: draft.pair,
    pairPage: 'choose',
    pairChoice: draft.pairChoice ?? state.pairChoice,
    pairCode: draft.pairCode || state.pairCode,
    authPage: 'choice',
    email: draft.email || state.email,
  };
}

/** The step and the answers with which the onboarding goes on after a start, a sign-in or a sign-out. */
export function resumed(state: OnboardingState, { own, completion }: Remembered): Partial<OnboardingState> {
  const { account, returning } = state;
  const { session } = account;
  if (returning && !session) return { ...noProgress, step: 'auth', login: true, email: '', finished: false };
  const place = placeOnServer(account);
  const email = own?.email || session?.user.email || '';
  // `completion` says that the person has finished on this device, which the server may not know yet. `isSetUp` has to
  // hold as well, since the main screen needs a pair.
  if (place === 'finished' || (completion && isSetUp(account))) return { finished: true, email };

  const progress = own ? fromDraft(own, account) : fromAccount(account);
  // The server may know of a later step: its last reply got lost, or the person went on with another device.
  if (place) progress.step = place;
  return { ...progress, email, finished: false };
}

const isSetUp = ({ snapshot }: AccountView) => snapshot?.pair && snapshot.profile.setup_step === 'done';

/**
 * How far somebody has got after the pairing step, as the server knows it. Undefined for those who aren't past that
 * step, and for those whom a new invitation leads back to it.
 */
export function placeOnServer(account: AccountView): 'finished' | 'notifications' | undefined {
  if (!isSetUp(account)) return undefined;
  if (account.snapshot?.profile.onboarding_step !== 'notifications') return 'finished';
  return followedCode(account) ? undefined : 'notifications';
}

function fromDraft(draft: OnboardingDraft, account: AccountView): Omit<OnboardingProgress, 'email'> {
  const { step, login, signupReady, pair, pairPage, pairChoice, pairCode, authPage } = draft;
  return {
    step: resumeOnboardingStep(step, Boolean(account.session), signupReady),
    login,
    signupReady,
    answers: answersOf(draft),
    pair,
    pairPage,
    pairChoice,
    pairCode: pairCode ?? '',
    authPage,
  };
}

export function fromAccount({ snapshot }: AccountView): Omit<OnboardingProgress, 'email'> {
  if (!snapshot) return noProgress;
  const { nickname, avatar, gender, birthday, living, setup_step: setUp } = snapshot.profile;
  // Somebody who has finished the set-up and has no pair has answered the questions: only the pairing is left.
  const onlyPairing = setUp === 'done' && !snapshot.pair;
  return {
    ...noProgress,
    step: onlyPairing && nickname ? 'pair' : 'profile',
    answers: {
      name: nickname ?? '',
      avatar,
      gender: gender ?? undefined,
      birthday: birthday ?? undefined,
      living: (living as OnboardingAnswers['living']) ?? undefined,
    },
    pair: pairOf(snapshot),
  };
}

function answersOf({ name, avatar, photoDraft, birthday, gender, living }: OnboardingDraft) {
  return { name, avatar, photoDraft, birthday, gender, living } satisfies OnboardingAnswers;
}
