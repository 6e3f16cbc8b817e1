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

/** What the device remembers of a person's way in. */
export type Remembered = {
  /** The draft of the person who is signed in; while nobody is, the one that belongs to nobody. */
  own?: OnboardingDraft;
  /** From before the person signed in. */
  anonymous?: OnboardingDraft;
  completion?: OnboardingCompletion;
  handoff?: OAuthHandoff;
};

/** The answers from before the sign-up, if the account that has just been made was made with them. */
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

/** How things stand as soon as the answers go over into the new account. */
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

/** Where a person goes on who comes back, signs in or signs out. */
export function resumed(state: OnboardingState, { own, completion }: Remembered): Partial<OnboardingState> {
  const { account, returning } = state;
  const { session } = account;
  if (returning && !session) return { ...noProgress, step: 'auth', login: true, email: '', finished: false };
  const place = placeOnServer(account);
  const email = own?.email || session?.user.email || '';
  // The device knows of the end before the server does.
  if (place === 'finished' || (completion && isSetUp(account))) return { finished: true, email };

  const progress = own ? fromDraft(own, account) : fromAccount(account);
  // The server may know more: the answer to the last request got lost, or another device has gone on.
  if (place) progress.step = place;
  return { ...progress, email, finished: false };
}

const isSetUp = ({ snapshot }: AccountView) => snapshot?.pair && snapshot.profile.setup_step === 'done';

/** How far somebody has come who is through with pairing. Before the end a new invitation leads them back to it. */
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
  // Whoever is set up has been asked everything but this.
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
