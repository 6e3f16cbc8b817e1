/*
 * Builds the functions behind the buttons that lead from page to page, on top of the state and
 * drafts in `core`. A plain change of page calls `go`, while finishing and signing out go through
 * `run`. Finishing stores the answer on the device, then marks the onboarding as finished, and
 * leaves the server and the old drafts for afterwards.
 */
import { previousOnboardingStep } from '@/features/onboarding/contract/steps';
import type { createOnboardingCompletion } from './onboardingCompletion';
import type { OnboardingCore } from './onboardingCore';
import { cloudOnboardingKey, type OnboardingAnswers } from './onboardingDraft';
import type { OnboardingServices } from './onboardingServices';
import type { createPairingActions } from './pairingActions';

/** What moves a person from page to page, forwards and back. */
export function createOnboardingActions(
  core: OnboardingCore,
  completion: ReturnType<typeof createOnboardingCompletion>,
  { startPairing }: ReturnType<typeof createPairingActions>,
  services: OnboardingServices,
) {
  const { state, drafts, currentOwner, run, go, saveDraft } = core;
  const { account } = services;

  const finishNotifications = (enabled: boolean) =>
    run(async (owner) => {
      // Comes first and is awaited: if the answer can't be stored, `finished` is never set.
      await completion.remember(owner, enabled);
      services.saveBrowserTab('games');
      const { snapshot } = account.state();
      if (snapshot) {
        const profile = { ...snapshot.profile, notification_prompted: true, onboarding_step: 'done' };
        account.acceptSnapshot({ ...snapshot, profile });
      }
      state.change({ finished: true });
      // Not awaited, so a slow network holds nobody up. After a failure the stored answer stays
      // pending for a later `flush`.
      void completion.flush(owner).catch(() => {});
      void drafts.remove([cloudOnboardingKey(owner), cloudOnboardingKey()]).catch(() => {});
    });

  /** Signs the person out. They come to the page on which they choose how to sign in. */
  const returnToSignIn = () =>
    run(async () => {
      // Saved while the answers' owner is still signed in. If this fails, the sign-out doesn't
      // happen.
      await saveDraft();
      await account.signOut();
    });

  /** Asks first whether the person wants to leave their account. */
  const leave = () => state.change({ leaving: true, error: '' });

  return {
    go,
    finishNotifications,
    returnToSignIn,
    leave,
    stay: () => state.change({ leaving: false }),

    begin: () => go('profile', { login: false, signupReady: false }),
    // `login` also decides where the arrow on 'auth' leads: to 'welcome' here, to 'celebration'
    // after `startRegistration`.
    openSignIn: () => go('auth', { login: true, authPage: 'choice' }),
    completeQuestions: () => go('celebration'),

    async startRegistration(): Promise<void> {
      if (currentOwner()) await startPairing();
      else go('auth', { signupReady: true, login: false });
    },

    async back(): Promise<void> {
      const { busy, step, login } = state.get();
      if (busy) return;
      // For somebody signed in, going back from these steps means leaving the account, so they are
      // asked first. On 'notifications' the arrow counts as finishing without them.
      const leaves = step === 'profile' || step === 'auth' || step === 'welcome';
      if (leaves && currentOwner()) leave();
      else if (step === 'notifications') await finishNotifications(false);
      else go(previousOnboardingStep(step, login) ?? 'welcome');
    },

    answer(changes: Partial<OnboardingAnswers>): void {
      const { answers } = state.get();
      const fields = Object.keys(changes) as (keyof OnboardingAnswers)[];
      // Equal values cause no change of state. Objects are compared by identity, and a field given
      // as undefined counts too, which is how an answer is removed.
      if (fields.some((field) => changes[field] !== answers[field])) {
        state.change({ answers: { ...answers, ...changes } });
      }
    },
  };
}
