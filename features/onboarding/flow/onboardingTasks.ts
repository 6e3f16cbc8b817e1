import { currentInvitation } from '@/cloud/client/accountSnapshot';
import { invitationPair } from '@/cloud/client/invitations';
import type { Task } from '@/domain/base/watchedState';
import type { createOnboardingCompletion } from './onboardingCompletion';
import type { OnboardingCore } from './onboardingCore';
import type { OnboardingServices } from './onboardingServices';
import { draftKeyOf, draftText, followedCode, isRestored, type OnboardingState } from './onboardingState';
import { onboardingScreenName, onboardingView } from './onboardingView';
import { fromAccount, placeOnServer } from './resumeRules';

const NOT_SAVED = 'Не удалось сохранить этап. Попробуй ещё раз.';

/** What the onboarding does by itself, without a press: each task starts when the state gives it a new key. */
export function onboardingTasks(
  { state, drafts, currentOwner, attempt }: OnboardingCore,
  completion: ReturnType<typeof createOnboardingCompletion>,
  services: OnboardingServices,
): Task<OnboardingState>[] {
  /** A task that changes the state once for every new key. */
  const once = (
    key: Task<OnboardingState>['key'],
    changes: (key: string) => Partial<OnboardingState>,
  ): Task<OnboardingState> => ({
    key,
    start(value) {
      state.change(changes(value));
      return undefined;
    },
  });

  const saving: Task<OnboardingState> = {
    key: (current) => (isRestored(current) && !current.finished ? draftText(current) : undefined),
    start(draft) {
      const draftKey = draftKeyOf(state.get());
      drafts.write(draftKey, draft).catch(() => {
        if (draftKeyOf(state.get()) === draftKey) state.change({ error: NOT_SAVED });
      });
      return undefined;
    },
  };

  const partnerCame = once(
    (current) => {
      const { connected, partner } = current.account.snapshot?.pair ?? {};
      return isRestored(current) && connected ? (partner?.nickname ?? '') : undefined;
    },
    (partnerName) => ({ pair: { ...state.get().pair, status: 'connected', partnerName } }),
  );

  /**
   * The server may know that the person has got further than this device thinks. They then go on at the server's step,
   * unless an invitation has led them back to the step "pair".
   */
  const goneAhead = once(
    (current) => {
      const pairing = current.account.snapshot?.profile.onboarding_step === 'pair';
      return isRestored(current) && !current.finished && !pairing
        ? placeOnServer(current.account)
        : undefined;
    },
    (place) => (place === 'finished' ? { finished: true } : { step: 'notifications' }),
  );

  /** When somebody opens the link of an invitation, the pairing step comes next, once the server has their name. */
  const invited = once(
    (current) => {
      const { snapshot, timesFollowed } = current.account;
      const comes = followedCode(current.account) && snapshot?.profile.nickname;
      return isRestored(current) && !current.finished && comes ? `${timesFollowed}` : undefined;
    },
    () => ({ step: 'pair' }),
  );

  /**
   * The main screen needs a pair: somebody who has none any more goes back into the onboarding. Without a `snapshot`
   * the account is only being loaded again, and they stay.
   */
  const pairLost = once(
    (current) => {
      const { snapshot } = current.account;
      return isRestored(current) && current.finished && snapshot && !snapshot.pair ? 'lost' : undefined;
    },
    () => ({ ...fromAccount(state.get().account), finished: false }),
  );

  const delivering: Task<OnboardingState> = {
    key: ({ account }) => account.session?.user.id,
    start(owner) {
      const flush = () => void completion.flush(owner).catch(() => {});
      flush();
      return services.watchLifecycle((lifecycle) => {
        if (lifecycle === 'active') flush();
      });
    },
  };

  const comingBack: Task<OnboardingState> = {
    key: (current) => (isRestored(current) ? current.returnLink : undefined),
    start(link) {
      state.change({ returnLink: undefined });
      // Somebody who is signed in already, by email for example, stays signed in to that account.
      if (!currentOwner()) void attempt(() => services.signIn.finishSocialSignIn(link), 'login');
      return undefined;
    },
  };

  const renewed = new Set<string>();
  /** Replaces an invitation code from an earlier version: those have twelve digits, and the server refuses them. */
  const olderInvitation: Task<OnboardingState> = {
    key: (current) => {
      const { step, pairPage, pairChoice, pair, pairCode } = current;
      const { session, snapshot } = current.account;
      const shown = isRestored(current) && step === 'pair' && pairPage === 'invite' && pairChoice !== 'join';
      const code = pair.code ?? pairCode;
      const open = currentInvitation(snapshot?.invitation, snapshot?.pair);
      return session && shown && code.length === 12 && !open ? `${session.user.id} ${code}` : undefined;
    },
    start(invitation) {
      if (renewed.has(invitation)) return undefined;
      renewed.add(invitation);
      const owner = currentOwner();
      services.account.invite().then(
        (made) => {
          if (currentOwner() === owner) state.change({ pair: invitationPair(made), pairCode: made.code });
        },
        () => {},
      );
      return undefined;
    },
  };

  const opened = once(
    (current) => (onboardingView(current).loading ? undefined : 'opened'),
    () => ({ opened: true }),
  );

  const pagesDropped = once(
    (current) => (onboardingView(current).retained ? undefined : draftKeyOf(current)),
    (flowKey) => ({ flowKey }),
  );

  const measuring: Task<OnboardingState> = {
    key: (current) => {
      const { shows, loading } = onboardingView(current);
      return shows === 'flow' && !loading ? onboardingScreenName(current) : undefined;
    },
    start() {
      services.trackAnalyticsScreen(onboardingScreenName(state.get()));
      return undefined;
    },
  };

  return [
    saving,
    partnerCame,
    goneAhead,
    invited,
    pairLost,
    delivering,
    comingBack,
    olderInvitation,
    opened,
    pagesDropped,
    measuring,
  ];
}
