import { accountError, type ErrorContext } from '@/cloud/account/accountErrors';
import { isPermanent } from '@/cloud/outbox/outboxItems';
import { createWatchedState } from '@/domain/base/watchedState';
import type { AccountProfile, AccountSnapshot } from '@/domain/records/account';
import type { OnboardingStep } from '@/features/onboarding/contract/steps';
import { createDraftWriter } from './draftWriter';
import type { OnboardingAnswers } from './onboardingDraft';
import type { OnboardingServices } from './onboardingServices';
import {
  draftKeyOf,
  draftText,
  initialOnboarding,
  isRestored,
  type OnboardingState,
  ownerOf,
} from './onboardingState';

export type OnboardingCore = ReturnType<typeof createOnboardingCore>;

const PHOTO_LOST = 'Не получилось добавить фото. Можно продолжить без него.';

export const problemOf = (failure: unknown, context?: ErrorContext): string =>
  (failure as Error)?.message === 'PHOTO_LOST' ? PHOTO_LOST : accountError(failure, context);

/** What all actions of the onboarding share: the state, its draft, and the check that the user hasn't changed. */
export function createOnboardingCore(services: OnboardingServices) {
  const { account, call } = services;
  const state = createWatchedState(initialOnboarding(account.state()));
  const drafts = createDraftWriter(services.storage);
  let running: object | undefined;

  const currentOwner = () => ownerOf(account.state());

  function requireOwner(owner: string | undefined): string {
    if (!owner || owner !== currentOwner()) throw new Error('ACCOUNT_CHANGED');
    return owner;
  }

  /**
   * Runs an action, unless another one is running. It gets the id of the user who started it, and checks with
   * `requireOwner` that they are still signed in.
   */
  const run = (action: (owner: string) => Promise<void>): Promise<void> =>
    attempt(async () => action(requireOwner(currentOwner())));

  async function attempt(action: () => Promise<void>, context?: ErrorContext): Promise<void> {
    if (state.get().busy) return;
    const token = {};
    running = token;
    services.hideKeyboard();
    state.change({ busy: true, error: '' });
    let error = '';
    try {
      await action();
    } catch (failure) {
      error = problemOf(failure, context);
    }
    if (running !== token) return;
    running = undefined;
    state.change({ busy: false, ...(error && { error }) });
  }

  /** Called when somebody else signs in or the onboarding is closed. The running action's outcome is ignored then. */
  function abandon(): void {
    running = undefined;
    state.change({ busy: false, error: '', profilePicking: false, leaving: false });
  }

  function go(step: OnboardingStep, changes: Partial<OnboardingState> = {}): void {
    if (state.get().busy) return;
    services.hideKeyboard();
    state.change({ ...changes, step, error: '' });
  }

  /** Changes the state, and ends when its draft is stored, so that the next start of the application finds it. */
  async function saveDraft(changes: Partial<OnboardingState> = {}): Promise<void> {
    state.change(changes);
    const current = state.get();
    const draft = isRestored(current) && draftText(current);
    if (draft) await drafts.write(draftKeyOf(current), draft);
  }

  /**
   * A photo that can never be uploaded, such as one whose file is gone, is removed from the answers. Otherwise every
   * later attempt would fail too, and the person couldn't go on.
   */
  async function uploadPhoto(address: string, owner: string): Promise<string> {
    try {
      return await services.uploadProfilePhoto(address, owner);
    } catch (failure) {
      requireOwner(owner);
      if (!isPermanent((failure as Error)?.message)) throw failure;
      state.change({ answers: { ...state.get().answers, avatar: null, photoDraft: undefined } });
      throw new Error('PHOTO_LOST');
    }
  }

  /** Sends the answers to the server, unless it has them all. */
  async function saveProfile(
    owner: string,
    onboardingStep: 'pair' | 'notifications',
    setupStep: 'pair' | 'done',
  ): Promise<AccountSnapshot> {
    requireOwner(owner);
    const { avatar, ...answers } = state.get().answers;
    const photo = avatar && (await uploadPhoto(avatar, owner));
    requireOwner(owner);
    const profile = {
      ...profileOf(answers),
      ...(avatar !== undefined && { avatar: photo }),
      onboarding_step: onboardingStep,
      setup_step: setupStep,
      timezone: services.timeZone(),
    };
    const { snapshot } = account.state();
    if (snapshot && hasAll(snapshot.profile, profile)) return snapshot;
    const reply = await call('profile', profile, owner);
    requireOwner(owner);
    account.acceptSnapshot(reply);
    return reply;
  }

  return { state, drafts, currentOwner, requireOwner, run, attempt, abandon, go, saveDraft, saveProfile };
}

const profileOf = ({ name, gender, birthday, living }: OnboardingAnswers) => ({
  nickname: name.trim(),
  gender: gender ?? null,
  birthday: birthday ?? null,
  ...(living && { living }),
});

/** Whether the server's profile has all these values already. The set-up step "done" includes every earlier one. */
function hasAll(profile: AccountProfile, wanted: Partial<AccountProfile>): boolean {
  return (Object.keys(wanted) as (keyof AccountProfile)[]).every(
    (field) => profile[field] === wanted[field] || (field === 'setup_step' && profile[field] === 'done'),
  );
}
