import type { ReactNode } from 'react';
import type { DayStamp } from '@/domain/base/common';
import type { AvatarPhotoDraft } from '@/media/crop/avatarCrop';
import type { PairStatus, PairTransport } from './pairTransport';
import type { OnboardingStep } from './steps';

/** What the onboarding hands to each of its pages. They tell it what the person answers, and it stores that. */

export type WelcomeScreenProps = {
  onStart(): void;
  onLogin(): void;
  error?: string;
};

export type Gender = 'male' | 'female';

export type OnboardingQuestionsProps = {
  /** On the step "pair" the page shows `pairScreen`. On a step without a question it shows nothing. */
  step: OnboardingStep;

  name: string;
  /** The address of a picture on the device, or the reference of one that the server has. */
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
  /** Sets the text of `problem`. An empty text clears it. */
  setError(text: string): void;
  problem: ReactNode;
  pairScreen: ReactNode;
};

export type OnboardingCelebrationProps = {
  onContinue(): void;
  onBack(): void;
  /** The person signed in before they answered the questions, with Google for example. */
  signedIn?: boolean;
  /** The message about the last failure. It stands above the button. */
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
  /** The position of this step in the onboarding. Absent for somebody who only signs in, without the questions. */
  progress?: number;
  notice?: string;
  email?: string;
  initialPage?: AuthPage;
  /** Called after every change, to keep the draft up to date. */
  onProgress?(page: AuthPage, email: string): void;
  onBack(): void;
  /** Switches between signing in and creating an account. */
  onToggle(): void;

  // Each of these ends when its work is done, and fails with an error that `accountError` can put into words.
  /** Answers "confirmation" when a code was mailed that the person has to type first. */
  onAuthenticate(email: string, password: string): Promise<'confirmation' | undefined>;
  onSocialAuthenticate?(provider: 'google'): Promise<void>;
  /** Called just before somebody is signed in with Telegram. */
  onTelegramSession?(email: string, created: boolean): Promise<void>;
  /** `password` is given only after a restart: the first one wasn't stored, so the page has asked for one again. */
  onConfirmEmail?(email: string, code: string, password?: string): Promise<void>;
  // The next two answer false when no new code was mailed, because the last one is still on its way.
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
  /** Empty if the person has opened no link, and after `drop`. */
  code: string;
  /** Rises whenever a link is opened, so that the screen also notices when the same link is opened again. */
  times: number;
  /** Forgets the invitation, after the server has refused it or the person has turned it down. */
  drop(): void;
};

export type PairConnectionProps = {
  name: string;
  partnerName: string;
  pair: PairStatus;
  onChange(pair: PairStatus): void | Promise<void>;
  onContinue(): void;
  onClose(): void;
  /** Such as "7 / 8", if the screen is a step of the onboarding. Absent if it was opened from the main screen. */
  progress?: string;
  initialCode?: string;
  /** The screen opens this invitation first, whatever else the person was doing there. */
  followed?: FollowedInvitation;
  initialPage?: PairPage;
  initialChoice?: PairChoice;
  /** Called after every change, to keep the draft up to date. */
  onProgress?(scene: PairScene, choice: PairChoice | undefined, code: string): void;
  transport: PairTransport;
  closeOnInviteBack?: boolean;
  /** The message about a failure outside this screen, such as in `onContinue`. Stands under the screen's own error. */
  problem?: ReactNode;
};
