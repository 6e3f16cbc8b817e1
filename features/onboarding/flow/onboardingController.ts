/*
 * Joins the shared core, the completion, the pairing and the sign-in into the one object that the
 * pages use. Nothing is followed until `start` is called: from then on, changes of the account are
 * copied into the state, and the tasks react to that state. Whatever the person does goes through
 * the actions, which share the same core, and a finished onboarding reaches the server through
 * `tellServer`.
 */
import type { Task } from '@/domain/base/watchedState';
import { orNothing, plainStore } from '@/platform/storage/storageTypes';
import { createOnboardingActions } from './onboardingActions';
import { createOnboardingCompletion, type OnboardingCompletion } from './onboardingCompletion';
import { createOnboardingCore } from './onboardingCore';
import { onboardingOperationId } from './onboardingDraft';
import type { OnboardingServices } from './onboardingServices';
import type { OnboardingState } from './onboardingState';
import { onboardingTasks } from './onboardingTasks';
import { createPairingActions } from './pairingActions';
import { restoring } from './restoring';
import { createSignInActions } from './signInActions';

export type OnboardingController = ReturnType<typeof createOnboardingController>;

/**
 * Leads a person from the first page into the application. After somebody has signed in or out, the step is found out
 * anew, from what the device and the server have stored.
 */
export function createOnboardingController(services: OnboardingServices) {
  const { account, call } = services;
  const core = createOnboardingCore(services);
  const { state, currentOwner, requireOwner } = core;
  const completion = createOnboardingCompletion({
    storage: plainStore(services.storage, orNothing),
    currentOwner,
    id: onboardingOperationId,
    send: tellServer,
  });
  const pairing = createPairingActions(core, services);
  const signIn = createSignInActions(core, services);

  // The setting goes first and the mark "done" last. If either call fails, `completion` stays
  // pending, and a later `flush` repeats both with the same `operationId`. The owner is checked
  // after each answer, so that a snapshot never goes to somebody who has signed in meanwhile.
  async function tellServer(
    owner: string,
    { enableNotifications, operationId }: OnboardingCompletion,
  ): Promise<void> {
    if (enableNotifications) {
      const action = { type: 'NOTIFICATIONS', enabled: true } as const;
      const changed = await call('action', { operationId, action }, owner);
      requireOwner(owner);
      account.acceptSnapshot(changed);
    }
    const done = await call('profile', { notification_prompted: true, onboarding_step: 'done' }, owner);
    requireOwner(owner);
    account.acceptSnapshot(done);
    services.trackAnalyticsMilestone('onboarding_completed');
  }

  function leave(): void {
    core.abandon();
    signIn.onCancelRecovery();
  }

  const anotherPerson: Task<OnboardingState> = {
    // Undefined until the account is resolved, then the user's id, or an empty text when nobody is
    // signed in.
    key: ({ account: { session, resolved } }) => (resolved ? (session?.user.id ?? '') : undefined),
    start(owner) {
      leave();
      return owner ? () => state.change({ returning: !account.state().deleted }) : undefined;
    },
  };

  return {
    state: state.get,
    subscribe: state.subscribe,
    ...createOnboardingActions(core, completion, pairing, services),
    pairing,
    signIn,

    start(): () => void {
      const follow = () => state.change({ account: account.state() });
      const stopFollowing = account.subscribe(follow);
      // Called once by hand, because the account may have changed between the creation of the
      // controller and this subscription.
      follow();
      const comeBack = (link: string | null) => {
        if (link && services.signIn.isSocialReturn(link)) state.change({ returnLink: link });
      };
      const stopWatchingLinks = services.links.watchLinks(comeBack);
      // The link that opened the application takes the same way as later ones. A failure to read
      // it is ignored.
      services.links.launchLink().then(comeBack, () => {});
      const stopTasks = state.run([
        anotherPerson,
        ...restoring(core, completion, services),
        ...onboardingTasks(core, completion, services),
      ]);
      return () => {
        stopFollowing();
        stopWatchingLinks();
        stopTasks();
        leave();
      };
    },

    setError: (error: string) => state.change({ error }),
    setProfilePicking: (profilePicking: boolean) => state.change({ profilePicking }),

    // What the button "Повторить" does, on each of the three pages for a failure

    restoreAgain: () => state.change({ restoreAttempt: state.get().restoreAttempt + 1 }),

    connectAgain(): void {
      account.retrySession();
      void account.refresh().catch(() => {});
    },

    async loadProfileAgain(): Promise<void> {
      // A second press during a reload does nothing. A failed refresh is swallowed, so that
      // `reloading` is still reset and the button works again.
      if (state.get().reloading) return;
      state.change({ reloading: true });
      await account.refresh().catch(() => {});
      state.change({ reloading: false });
    },
  };
}
