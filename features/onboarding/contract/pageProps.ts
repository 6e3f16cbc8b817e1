import type { ReactNode } from 'react';
import type { DayStamp } from '@/domain/base/common';
import type { AvatarPhotoDraft } from '@/media/crop/avatarCrop';
import type { PairStatus, PairTransport } from './pairTransport';
import type { OnboardingStep } from './steps';

/**
 * What the flow hands to each page. The pages keep no answers of their own and never call the cloud. A
 * `problem` is a finished line about the last failure, or nothing: a page only gives it a place.
 */

export type WelcomeScreenProps = {
  onStart(): void;
  onLogin(): void;
  error?: string;
};

export type Gender = 'male' | 'female';

export type OnboardingQuestionsProps = {
  /** On "pair" the page shows `pairScreen`, on every step without a question nothing. */
  step: OnboardingStep;

  name: string;
  /** An address on the device, or the reference of a picture that the server has. */
  avatar?: string | null;
  photoDraft?: AvatarPhotoDraft;
  gender?: Gender;
  birthday?: DayStamp;
  // Without a value, a setter removes the answer.
  setName(name: string): void;
  setAvatar(avatar?: string | null): void;
  setPhotoDraft(draft?: AvatarPhotoDraft): void;
  setGender(gender?: Gender): void;
  setBirthday(birthday?: DayStamp): void;

  /** A picture is being picked or saved. */
  profilePicking: boolean;
  setProfilePicking(picking: boolean): void;

  back(): void;
  setStep(step: OnboardingStep): void;
  completeQuestions(): void;
  /** Fills `problem`; an empty text clears it. */
  setError(text: string): void;
  problem: ReactNode;
  pairScreen: ReactNode;
};

export type OnboardingCelebrationProps = {
  onContinue(): void;
  onBack(): void;
  /** The person has signed in before the questions, with Google for example. */
  signedIn?: boolean;
  /** Stands above the button. */
  problem: ReactNode;
};

export type OnboardingNotificationsProps = {
  busy: boolean;
  onDone(granted: boolean): void;
  problem: ReactNode;
};

export type AuthPage = 'choice' | 'email' | 'recovery' | 'signup-code' | 'reset-password';

export type AuthScreensProps = {
  /** false: the person creates an account. */
  login: boolean;
  /** The position of this step, when it is one of the sequence. */
  progress?: number;
  notice?: string;
  email?: string;
  initialPage?: AuthPage;
  /** After every change of the page or the address. */
  onProgress?(page: AuthPage, email: string): void;
  onBack(): void;
  /** Between signing in and creating an account. */
  onToggle(): void;

  // Each ends when it is done, and fails with what `accountError` can put into words.
  /** "confirmation" when a code was mailed that has to be typed first. */
  onAuthenticate(email: string, password: string): Promise<'confirmation' | undefined>;
  onSocialAuthenticate?(provider: 'google'): Promise<void>;
  /** Just before the session of a Telegram account begins. */
  onTelegramSession?(email: string, created: boolean): Promise<void>;
  /** With a password when the page has asked for it: the application was opened anew since the first one. */
  onConfirmEmail?(email: string, code: string, password?: string): Promise<void>;
  // Both answer false when no new code was mailed, because the last one is still on its way.
  onResendEmail?(email: string): Promise<boolean>;
  onRequestRecovery?(email: string): Promise<boolean>;
  onResetPassword?(email: string, code: string, password: string): Promise<void>;
  onCancelRecovery?(): void;
};

export type PairScene = 'choose' | 'invite' | 'join' | 'preview';
export type PairPage = PairScene | 'connected';
export type PairChoice = 'join' | 'invite';

/** The invitation whose link somebody has opened. */
export type FollowedInvitation = {
  /** Empty when there is none. */
  code: string;
  /** Rises whenever a link is opened. */
  times: number;
  /** It has been refused, or turned down. */
  drop(): void;
};

export type PairConnectionProps = {
  name: string;
  partnerName: string;
  pair: PairStatus;
  onChange(pair: PairStatus): void | Promise<void>;
  onContinue(): void;
  onClose(): void;
  /** Such as "7 / 8": the screen is a step of the onboarding. Without it, it stands by itself. */
  progress?: string;
  initialCode?: string;
  /** Comes before everything that somebody was about to do here. */
  followed?: FollowedInvitation;
  initialPage?: PairPage;
  initialChoice?: PairChoice;
  /** After every change of the scene, the choice or the code. */
  onProgress?(scene: PairScene, choice: PairChoice | undefined, code: string): void;
  transport: PairTransport;
  closeOnInviteBack?: boolean;
  /** Stands under the screen's own error. */
  problem?: ReactNode;
};
