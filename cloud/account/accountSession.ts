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

/** Longer than a keystore is busy. One that never answers would leave an empty screen. */
const PATIENCE = 15_000;

/** Follows the cloud client: who is signed in, and whether the session still holds. */
export function createAccountSession(core: AccountCore, services: AccountServices) {
  const { state } = core;
  /** The session is over, whoever has ended it: nothing may bring the person back but signing in. */
  let over = false;
  /** Rises with every event that makes the result of a running restore obsolete. */
  let generation = 0;
  let others: ReturnType<OtherWindows['meet']> | undefined;

  function apply(session?: Session): void {
    if (session) over = false;
    state.change({ session, resolved: true, error: '', ...(session && { authNotice: '', deleted: false }) });
  }

  /**
   * The only way out, whoever ends the session. The device's own copy goes first: the server may be out of reach, and the
   * cloud client keeps a session that has ended for as long as its token would have held. What else the person leaves
   * behind goes with them by the state (`accountTasks.ts`).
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
    // The device is full. Copies of what the server has make the room that it takes.
    await services.clearOfflineAccountMedia(session.user.id).catch(() => {});
    if (over) await services.forgetCloudSession();
  }

  /** It has ended by itself, and the person is told. If the account is gone, all that the device keeps of it goes too. */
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
      if (over && event === 'TOKEN_REFRESHED') {
        // It was being refreshed when the person signed out, and has just been stored once more.
        void services.forgetCloudSession();
        return;
      }
      generation += 1;
      if (session || over || !core.owner()) return apply(session ?? undefined);
      // Another window may say so late, when somebody has signed in anew.
      const since = generation;
      const settle = (newer?: Session) => {
        if (live && since === generation) newer ? apply(newer) : expire();
      };
      services.readPersistedCloudSession().then(settle, () => settle());
    }).data;

    const stopWatchingFailures = watchSessionFailure((userId) => {
      if (userId === core.owner()) expire();
    });

    /** @param authNotice why nobody may be signed in any more */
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
