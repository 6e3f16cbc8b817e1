import { isPermanent } from '@/cloud/outbox/outboxItems';
import { OAUTH_HANDOFF_KEY, oauthHandoffFrom } from '@/cloud/signIn/oauthHandoff';
import type { Task } from '@/domain/base/watchedState';
import { orNothing, plainStore } from '@/platform/storage/storageTypes';
import type { createOnboardingCompletion } from './onboardingCompletion';
import { type OnboardingCore, problemOf } from './onboardingCore';
import { cloudOnboardingKey, onboardingDraftFrom } from './onboardingDraft';
import type { OnboardingServices } from './onboardingServices';
import {
  draftKeyOf,
  draftText,
  isAccountKnown,
  isRestored,
  noProgress,
  type OnboardingState,
  ownerOf,
} from './onboardingState';
import { adopted, draftToAdopt, type Remembered, resumed } from './resumeRules';

const NOT_RESTORED = 'Не удалось восстановить этап. Попробуй ещё раз.';

/** Finds out at which step a person is, whenever somebody else has signed in, or nobody is signed in any more. */
export function restoring(
  { state, drafts, requireOwner, saveProfile }: OnboardingCore,
  completion: ReturnType<typeof createOnboardingCompletion>,
  { storage: stored, oauthCallbackEntry }: OnboardingServices,
): Task<OnboardingState>[] {
  // Where the device can't read its storage, `orNothing` makes it look empty, and the person begins anew.
  const storage = plainStore(stored, orNothing);

  async function remembered(): Promise<Remembered> {
    const { account } = state.get();
    const owner = ownerOf(account);
    // Read side by side, since somebody who is signed in sees nothing before all four are there.
    const [own, anonymous, handoff, completed] = await Promise.all([
      storage.getItem(cloudOnboardingKey(owner)),
      owner ? storage.getItem(cloudOnboardingKey()) : null,
      owner ? storage.getItem(OAUTH_HANDOFF_KEY) : null,
      owner ? completion.read(owner) : undefined,
    ]);
    return {
      own: onboardingDraftFrom(own),
      anonymous: onboardingDraftFrom(anonymous),
      handoff: oauthHandoffFrom(handoff),
      completion: completed,
    };
  }

  async function restore(isCurrent: () => boolean): Promise<void> {
    try {
      const found = await remembered();
      if (!isCurrent()) return;
      const { account } = state.get();
      const owner = ownerOf(account);
      const draft = draftToAdopt(account, found, oauthCallbackEntry);
      if (owner && draft) {
        state.change({ ...adopted(state.get(), draft), adopting: owner, busy: true });
        const outcome = await adopt(owner);
        if (isCurrent()) settle(outcome);
        return;
      }
      if (owner) void forgetNobody().catch(() => {});
      if (isCurrent()) settle(resumed(state.get(), found));
    } catch {
      if (isCurrent()) state.change({ restoreMessage: NOT_RESTORED });
    }
  }

  /** Deletes the answers that were given before anybody signed in, so that the next person on this device gets none. */
  const forgetNobody = () => drafts.remove([OAUTH_HANDOFF_KEY, cloudOnboardingKey()]);

  /** Gives the new account the answers from before the sign-up: first on the device, then on the server. */
  async function adopt(owner: string): Promise<Partial<OnboardingState>> {
    try {
      const draft = draftText({ ...state.get(), step: 'pair' });
      if (draft) await drafts.write(cloudOnboardingKey(owner), draft);
      requireOwner(owner);
      await forgetNobody();
      await saveProfile(owner, 'pair', 'pair');
      return { step: 'pair' };
    } catch (failure) {
      // If the server refuses the person's answers, they go back to the questions. If the connection was lost, they go
      // on to the pairing page, which sends the answers before it does anything else.
      const refused = isPermanent((failure as Error)?.message);
      return { step: refused ? 'profile' : 'pair', error: problemOf(failure) };
    }
  }

  /** Ends the restoring in a single change of the state. With two, an old page would flash up in between. */
  function settle(changes: Partial<OnboardingState>): void {
    state.change({
      error: '',
      ...changes,
      restoredFor: draftKeyOf(state.get()),
      preparedEmail: undefined,
      adopting: undefined,
      returning: false,
      busy: false,
    });
  }

  /** When a session has ended by itself, that person's answers leave the screen: nobody else is to see them. */
  const sessionEnded: Task<OnboardingState> = {
    key: ({ account }) => (!account.session && account.authNotice) || undefined,
    start(error) {
      const signIn = { step: 'auth', login: true, authPage: 'email' } as const;
      settle({ ...noProgress, ...signIn, error, finished: false, restoreMessage: '' });
      return undefined;
    },
  };

  /** After somebody has deleted their account the welcome page shows, and the address of that account is forgotten. */
  const accountDeleted: Task<OnboardingState> = {
    key: ({ account }) => (!account.session && account.deleted ? 'deleted' : undefined),
    start() {
      settle({ ...noProgress, email: '', finished: false, restoreMessage: '' });
      return undefined;
    },
  };

  const accountChanged: Task<OnboardingState> = {
    key: (current) =>
      isRestored(current) || !isAccountKnown(current.account)
        ? undefined
        : `${current.restoreAttempt} ${draftKeyOf(current)}`,
    start() {
      let current = true;
      state.change({ restoreMessage: '' });
      void restore(() => current);
      return () => {
        current = false;
        if (state.get().adopting) state.change({ adopting: undefined, busy: false });
      };
    },
  };

  return [sessionEnded, accountDeleted, accountChanged];
}
