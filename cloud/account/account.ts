import { createAccountCore } from './accountCore';
import { createAccountOperations } from './accountOperations';
import type { AccountServices } from './accountServices';
import { createAccountSession } from './accountSession';
import { accountTasks } from './accountTasks';
import { createPendingCode } from './pendingCode';

export type Account = ReturnType<typeof createAccount>;

/** The account of whoever is signed in: what the screens need to know of it, and all that can be done with it. */
export function createAccount(services: AccountServices) {
  const core = createAccountCore(services);
  const session = createAccountSession(core, services);
  const pendingCode = createPendingCode(core, services);
  const { state, refresh, acceptSnapshot } = core;
  let stopFollowing = () => {};

  return {
    /** False when this build has no cloud. */
    configured: services.getCloudClient() !== undefined,
    state: state.get,
    subscribe: state.subscribe,
    /** The newest state of the pair that the account has. The screens may still show an older one. */
    pairState: () => state.get().snapshot?.state,

    /** Finds out who is signed in, and keeps their account up to date until the returned function is called. */
    start(): () => void {
      const stopTasks = state.run(accountTasks(core, services));
      const stopLinks = pendingCode.follow();
      stopFollowing = session.follow();
      return () => {
        void core.writeCache();
        stopFollowing();
        stopLinks();
        stopTasks();
      };
    },

    /** Tries once more to restore the stored session, when a person asks for that after a failure. */
    retrySession(): void {
      stopFollowing();
      stopFollowing = session.follow();
    },

    refresh,
    acceptSnapshot,
    setPendingCode: pendingCode.setPendingCode,
    ...createAccountOperations(core, session, pendingCode, services),
  };
}
