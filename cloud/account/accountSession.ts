import type { Session } from '@supabase/supabase-js';
import {
  restoreAccountSession,
  watchSessionFailure,
  withAccountDeadline,
} from '@/cloud/client/sessionValidity';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { AccountCore } from './accountCore';
import { expiredSessionMessage } from './accountErrors';
import type { AccountServices } from './accountServices';
import { forgetUser, isAccountGone } from './forgetting';

const NOT_RESTORED = 'Не удалось восстановить соединение. Сохранённый вход остаётся на устройстве.';

/** Longer than a keystore is busy. One that never answers would leave an empty screen. */
const PATIENCE = 15_000;

/** Follows the cloud client: who is signed in, and whether the session still holds. */
export function createAccountSession(core: AccountCore, services: AccountServices) {
  const { state } = core;
  /** The person has asked to be signed out: nothing has to be explained, and nothing may bring them back. */
  let signedOut = false;
  /** Rises with every event that makes the result of a running restore obsolete. */
  let generation = 0;
  let others: ReturnType<OtherWindows['meet']> | undefined;

  function apply(session?: Session): void {
    if (session) signedOut = false;
    state.change({ session, resolved: true, error: '', ...(session && { authNotice: '', deleted: false }) });
  }

  /** Signs the person out after their session has ended. If the account is gone, all that the device keeps of it goes too. */
  function expire(): void {
    const { session } = state.get();
    apply();
    if (!session) return;
    const { id: userId } = session.user;
    state.change({ authNotice: expiredSessionMessage });
    void isAccountGone(session, services).then((deleted) => {
      if (!deleted) return;
      void forgetUser(userId, core, services);
      // Somebody may have signed in meanwhile.
      if (!state.get().session) state.change({ deleted, authNotice: '' });
    });
  }

  /** Works until the returned function is called. */
  function follow(): () => void {
    const client = services.getCloudClient();
    if (!client) {
      state.change({ resolved: true, loading: false });
      return () => {};
    }
    let live = true;

    const { subscription } = client.auth.onAuthStateChange((event, session) => {
      if (!live || !(session || event === 'SIGNED_OUT')) return;
      if (signedOut && event === 'TOKEN_REFRESHED') {
        // It was being refreshed when the person signed out, and has just been stored once more.
        void services.forgetCloudSession();
        return;
      }
      generation += 1;
      const ended = event === 'SIGNED_OUT' && !signedOut && core.owner();
      if (ended) expire();
      else apply(session ?? undefined);
    }).data;

    const stopWatchingFailures = watchSessionFailure((userId) => {
      if (userId !== core.owner()) return;
      generation += 1;
      expire();
    });

    const restore = () => {
      const since = generation;
      void restoreAccountSession({
        read: () => withAccountDeadline(services.readPersistedCloudSession(), PATIENCE),
        resolve: () => withAccountDeadline(client.auth.getSession()),
        apply,
        expired: expire,
        pending: () => state.change({ error: NOT_RESTORED }),
        active: () => live && generation === since,
      });
    };
    const stopWatchingLifecycle = services.foreground.watchLifecycle((lifecycle) => {
      if (lifecycle === 'active') restore();
    });
    // Signing out in one window signs out in all of them.
    others = services.windows?.meet('session', restore);
    restore();

    return () => {
      live = false;
      others?.leave();
      subscription.unsubscribe();
      stopWatchingFailures();
      stopWatchingLifecycle();
    };
  }

  return {
    follow,

    /**
     * Signs the person out on this device. Only the device's own copy decides about that: the server may be out
     * of reach, and the cloud client would keep the session then.
     */
    async end(deleted = false): Promise<void> {
      signedOut = true;
      generation += 1;
      const { session } = state.get();
      const gone = await services.forgetCloudSession();
      others?.tell();
      state.change({ session: undefined, authNotice: '', deleted });
      if (gone || !session) return;
      // The device is full. Copies of what the server has make the room that it takes.
      await services.clearOfflineAccountMedia(session.user.id).catch(() => {});
      await services.forgetCloudSession();
    },
  };
}
