import type { DayStamp } from '@/domain/base/common';
import { isFiniteNumber, isRecord, isText } from '@/domain/base/shapes';
import type { AuthPage, Gender, PairChoice, PairPage } from '@/features/onboarding/contract/pageProps';
import type { PairStatus } from '@/features/onboarding/contract/pairTransport';
import { type OnboardingStep, onboardingOrder } from '@/features/onboarding/contract/steps';
import { type AvatarPhotoDraft, avatarPhotoDraftFrom } from '@/media/crop/avatarCrop';

export type OnboardingAnswers = {
  name: string;
  /** Null: the person wants no photo, and the one on the server is removed. Absent: the server's photo stays. */
  avatar?: string | null;
  photoDraft?: AvatarPhotoDraft;
  birthday?: DayStamp;
  gender?: Gender;
  living?: 'together' | 'nearby' | 'distance' | 'changes';
};

/**
 * The step that somebody has reached and their answers, stored on the device after every change. Each account has a
 * draft of its own. The draft from before the sign-up belongs to no account yet: the new account takes it over.
 */
export type OnboardingDraft = OnboardingAnswers & {
  version: 1;
  step: OnboardingStep;
  /** The person has an account and wants to sign in. */
  login: boolean;
  started: boolean;
  /** The person has answered the questions and wants an account. */
  signupReady: boolean;
  pair: PairStatus;
  email?: string;
  authPage: AuthPage;
  pairPage?: PairPage;
  pairChoice?: PairChoice;
  pairCode?: string;
  /** Stored by earlier versions. Nothing uses these two. */
  notifications?: 'enabled' | 'later';
  baseCompletedAt?: number;
};

export const cloudOnboardingKey = (userId?: string) => `brenta-cloud-onboarding-v1:${userId ?? 'anonymous'}`;

const retiredSteps: Record<string, OnboardingStep> = {
  gender: 'profile',
  living: 'features',
  statistics: 'celebration',
};

/** Reads a stored draft and leaves out each field that can't be used. Nothing if the draft itself can't be read. */
export function onboardingDraftFrom(stored: string | null | undefined): OnboardingDraft | undefined {
  const draft = parsed(stored);
  if (!isRecord(draft) || draft.version !== 1 || !isText(draft.name)) return undefined;
  const step = oneOf(onboardingOrder, draft.step) ?? retiredStep(draft.step);
  if (!step) return undefined;
  const authPages = ['choice', 'email', 'recovery', 'signup-code', 'reset-password'] as const;
  return {
    version: 1,
    step,
    login: draft.login === true,
    started: draft.started === true,
    signupReady: draft.signupReady === true,
    name: draft.name,
    avatar: draft.avatar === null ? null : textIn(draft.avatar),
    photoDraft: avatarPhotoDraftFrom(draft.photoDraft),
    birthday: textIn(draft.birthday),
    gender: oneOf(['male', 'female'], draft.gender),
    living: oneOf(['together', 'nearby', 'distance', 'changes'], draft.living),
    pair: pairFrom(draft.pair),
    email: textIn(draft.email),
    authPage: draft.authPage === 'sent' ? 'recovery' : (oneOf(authPages, draft.authPage) ?? 'choice'),
    pairPage: oneOf(['choose', 'invite', 'join', 'preview', 'connected'], draft.pairPage),
    pairChoice: oneOf(['join', 'invite'], draft.pairChoice),
    pairCode: textIn(draft.pairCode),
    notifications: oneOf(['enabled', 'later'], draft.notifications),
    baseCompletedAt: isFiniteNumber(draft.baseCompletedAt) ? draft.baseCompletedAt : undefined,
  };
}

function pairFrom(stored: unknown): PairStatus {
  const pair = isRecord(stored) ? stored : {};
  const status = oneOf(['solo', 'waiting', 'connected'], pair.status);
  if (!status) return { status: 'solo' };
  const code = textIn(pair.code);
  return {
    status,
    partnerName: textIn(pair.partnerName),
    code: code && /^[A-Z\d]{6}$/.test(code) ? code : undefined,
    createdAt: isFiniteNumber(pair.createdAt) ? pair.createdAt : undefined,
  };
}

export function parsed(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text || 'null');
  } catch {
    return undefined;
  }
}

const textIn = (value: unknown) => (isText(value) ? value : undefined);

const oneOf = <const Known extends string>(known: readonly Known[], value: unknown): Known | undefined =>
  known.find((each) => each === value);

const retiredStep = (step: unknown) =>
  isText(step) && Object.hasOwn(retiredSteps, step) ? retiredSteps[step] : undefined;

/** Whether the address that somebody has typed is that of the account. */
export function matchesLogin(expected: string | undefined, actual: string | undefined): boolean {
  const clean = expected?.trim().toLowerCase();
  return Boolean(clean) && clean === actual?.trim().toLowerCase();
}

/** A random UUID, also on a page without `crypto`. */
export function onboardingOperationId(): string {
  return 'xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx'.replace(/[xy]/g, (place) => {
    const digit = Math.floor(Math.random() * 16);
    return (place === 'x' ? digit : 8 + (digit % 4)).toString(16);
  });
}
