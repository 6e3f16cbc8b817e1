import type { Session } from '@supabase/supabase-js';
import {
  restoreAccountSession,
  watchSessionFailure,
  withAccountDeadline,
} from '@/cloud/client/sessionValidity';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { AccountCore, AccountState } from './accountCore';
import { expiredSessionMessage } from './accountErrors';
import type { AccountServices } from './accountServices';
import { forgetUser, isAccountGone } from './forgetting';

const NOT_RESTORED = 'Не удалось восстановить соединение. Сохранённый вход остаётся на устройстве.';

/**
 * Milliseconds to wait for the stored session. A phone's keystore may be busy, but not for so long. If it never
 * answers, the application goes on without the stored session instead of showing an empty screen.
 */
const PATIENCE = 15_000;

/** Follows the cloud client: who is signed in, and whether the session still holds. */
export function createAccountSession(core: AccountCore, services: AccountServices) {
  const { state } = core;
  /**
   * True once the session has ended. After that, a refresh that was still under way must not sign the person in again.
   */
  let over = false;
  /** Rises with every event that makes the result of a running restore obsolete. */
  let generation = 0;
  let others: ReturnType<OtherWindows['meet']> | undefined;

  function apply(session?: Session): void {
    if (session) over = false;
    state.change({ session, resolved: true, error: '', ...(session && { authNotice: '', deleted: false }) });
  }

  /**
   * Signs the person out on this device, whether they or the server have ended the session. As soon as `state` has no
   * session, `accountTasks.ts` removes the person's notices and stops whatever runs for them.
   */
  async function end(why?: Partial<Pick<AccountState, 'authNotice' | 'deleted'>>): Promise<void> {
    const { session } = state.get();
    over = true;
    generation += 1;
    const forgetting = services.forgetCloudSession();
    state.change({ session: undefined, resolved: true, error: '', ...why });
    const gone = await forgetting;
    others?.tell([why?.authNotice ?? '']);
    if (gone || !session) return;
    // The device is so full that it can't even remove the session. Without the copies of media there is room for that.
    await services.clearOfflineAccountMedia(session.user.id).catch(() => {});
    if (over) await services.forgetCloudSession();
  }

  /**
   * The server has ended the session: signs the person out and tells them. If their account was deleted, all that the
   * device has stored of it is removed.
   */
  function expire(): void {
    const { session } = state.get();
    void end(session && { authNotice: expiredSessionMessage });
    if (!session) return;
    const { id: userId } = session.user;
    void isAccountGone(session, services).then((deleted) => {
      if (!deleted) return;
      void forgetUser(userId, core, services);
      // Somebody may have signed in meanwhile.
      if (!state.get().session) state.change({ deleted, authNotice: '' });
    });
  }

  /** Restores the stored session, and follows each sign-in and sign-out until the returned function is called. */
  function follow(): () => void {
    const client = services.getCloudClient();
    if (!client) {
      state.change({ resolved: true, loading: false });
      return () => {};
    }
    let live = true;

    const { subscription } = client.auth.onAuthStateChange((event, session) => {
      if (!live || !(session || event === 'SIGNED_OUT')) return;
      if (over && event === 'TOKEN_REFRESHED') {
        // The session was being refreshed when the person signed out, and the cloud client has just stored it once
        // more.
        void services.forgetCloudSession();
        return;
      }
      generation += 1;
      if (session || over || !core.owner()) return apply(session ?? undefined);
      // Another window of the browser has signed out. Somebody may have signed in again since, so the stored session is
      // read first.
      const since = generation;
      const settle = (newer?: Session) => {
        if (live && since === generation) newer ? apply(newer) : expire();
      };
      services.readPersistedCloudSession().then(settle, () => settle());
    }).data;

    const stopWatchingFailures = watchSessionFailure((userId) => {
      if (userId === core.owner()) expire();
    });

    /** @param authNotice what the person reads if it turns out that nobody is signed in any more */
    const restore = (authNotice = '') => {
      const since = generation;
      void restoreAccountSession({
        read: () => withAccountDeadline(services.readPersistedCloudSession(), PATIENCE),
        resolve: () => withAccountDeadline(client.auth.getSession()),
        apply(session) {
          apply(session);
          if (!session && authNotice) state.change({ authNotice });
        },
        expired: expire,
        pending: () => state.change({ error: NOT_RESTORED }),
        active: () => live && generation === since,
      });
    };
    const stopWatchingLifecycle = services.foreground.watchLifecycle((lifecycle) => {
      if (lifecycle === 'active') restore();
    });
    // Signing out in one window signs out in all of them, and each says why.
    others = services.windows?.meet('session', ([authNotice]) => restore(authNotice));
    restore();

    return () => {
      live = false;
      others?.leave();
      subscription.unsubscribe();
      stopWatchingFailures();
      stopWatchingLifecycle();
    };
  }

  return { follow, end };
}
