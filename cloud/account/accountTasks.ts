import type { LifecycleWatch } from '@/cloud/client/foregroundPolling';
import { POLLING_WHILE_TOLD } from '@/cloud/client/foregroundPolling';
import { pause, retryDelay } from '@/cloud/client/retryDelay';
import { deviceNow, timeSince } from '@/domain/base/clocks';
import type { Task } from '@/domain/base/watchedState';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import type { AccountCore, AccountState } from './accountCore';
import type { AccountServices } from './accountServices';

const POLLING = 15_000;
/**
 * In milliseconds. If the server refuses the same pair again within this time, `reset` waits before it reloads the
 * account, and longer each time.
 */
const CONSECUTIVE = 60_000;

/** The account's work in the background. Each task begins anew when its `key` changes, such as for another user. */
export function accountTasks(core: AccountCore, services: AccountServices): Task<AccountState>[] {
  const { state } = core;
  const { watchRow, notices } = services;

  /** The user for whom the task `user` began last, or "" if nobody was signed in. */
  let last = '';

  /**
   * Removes the notices on this device, and ends the push notices for the user who has gone. Others could read them on
   * a phone that was lent, sold or stolen. This also runs at a start without a user, since the application may have
   * been ended in the middle of it.
   */
  function silence(left: string): void {
    void services.flushPushRegistration(left).catch(() => {});
    void services.clearAccountNotifications().catch(() => {});
  }

  const user: Task<AccountState> = {
    key: ({ resolved, session }) => (resolved ? (session?.user.id ?? '') : undefined),
    start(userId) {
      if (!userId || (last && last !== userId)) silence(last);
      last = userId;
      core.setOwner(userId || undefined);
      services.setAnalyticsOwner(userId || null);
      state.change({ promptAsked: false, error: '', loading: Boolean(userId) });
      if (!userId) return undefined;
      services.reportDiagnostic('signed_in');
      void core.open(userId);
      // An application that is out of sight may be ended at any moment.
      return services.foreground.watchLifecycle((lifecycle) => {
        if (lifecycle !== 'active') void core.writeCache();
      });
    },
  };

  const noticeScope: Task<AccountState> = {
    key: ({ session, snapshot }) =>
      [session?.user.id ?? 'signed-out', snapshot?.pair?.id ?? '', snapshot?.pair?.role ?? ''].join(':'),
    start(scope) {
      notices?.scope(scope);
      return undefined;
    },
  };

  /** Another device of the user, or the partner, may change which pair the user is in. */
  const membership: Task<AccountState> = {
    key: ({ session }) => session?.user.id,
    start(userId) {
      let missed = false;
      return watchRow({
        name: `own-membership:${userId}`,
        table: 'account_pair_signals',
        filter: `user_id=eq.${userId}`,
        changed({ revision }) {
          if (core.owner() !== userId) return;
          core.raiseScope(userId, Number(revision) || 0);
          core.drop();
          void core.reload().catch(() => {});
        },
        connected(up) {
          // While this device heard nothing, a partner may have joined.
          if (up && missed && !state.get().snapshot?.pair?.connected)
            void core.refreshOnceMore().catch(() => {});
          missed = !up;
        },
      });
    },
  };

  /**
   * Keeps reloading the account while the person is still setting it up, since the partner may join the pair at that
   * time.
   */
  const setup: Task<AccountState> = {
    key: ({ snapshot }) => {
      const { pair, profile } = snapshot ?? {};
      return pair && profile?.setup_step !== 'done' ? `${pair.id}:${profile?.setup_step}` : undefined;
    },
    start() {
      const pairId = state.get().snapshot?.pair?.id;
      const polling = services.foregroundPolling(() => void core.refreshOnceMore().catch(() => {}), POLLING);
      const stopWatching = watchRow({
        name: `setup:${pairId}`,
        table: 'pair_revisions',
        filter: `pair_id=eq.${pairId}`,
        changed: polling.refresh,
        connected(up) {
          polling.setIntervalMs(up ? POLLING_WHILE_TOLD : POLLING);
          if (up) polling.refresh();
        },
      });
      return () => {
        polling.stop();
        stopWatching();
      };
    },
  };

  const firstLoad: Task<AccountState> = {
    key: ({ session, resolved, snapshot, loading }) =>
      session && resolved && !snapshot && !loading ? session.user.id : undefined,
    start: () => keepTrying(core.refresh, services.foreground),
  };

  return [user, noticeScope, membership, setup, firstLoad, remoteLink(core, services)];
}

/** Makes the remote store, which exchanges the pair's state with the server: a new one for each user, pair and role. */
function remoteLink(core: AccountCore, services: AccountServices): Task<AccountState> {
  const { state } = core;
  let resets = { pairId: '', count: 0, at: deviceNow() };

  /**
   * The server says that the user isn't in this pair any more, so the account is loaded anew. When it keeps saying so of
   * the same pair, each reload waits longer (exponential backoff).
   */
  function reset(pairId: string): void {
    const again = resets.pairId === pairId && timeSince(resets.at) < CONSECUTIVE;
    resets = { pairId, count: again ? resets.count + 1 : 0, at: deviceNow() };
    const { count } = resets;
    core.drop();
    void core.reload(count ? pause(retryDelay(count - 1)) : undefined).catch(() => {});
  }

  return {
    key: ({ session, snapshot }) => {
      const { id, role } = snapshot?.pair ?? {};
      return session && id && role ? [session.user.id, id, role].join(':') : undefined;
    },
    start() {
      const { session, snapshot } = state.get();
      if (!session || !snapshot?.pair) return;
      const userId = session.user.id;
      const { id: pairId, role } = snapshot.pair;
      const isShown = () => {
        const pair = state.get().snapshot?.pair;
        return core.owner() === userId && pair?.id === pairId && pair.role === role;
      };
      const fitting = () => {
        const base = core.base();
        const fits = base?.profile.id === userId && base.pair?.id === pairId && base.pair.role === role;
        return fits && base.state ? base : undefined;
      };

      let stopped = false;
      void services.loadPairedCloud().then(({ makeRemoteStore, recentDialogueMedia }) => {
        if (stopped) return;
        core.setRecentMedia(recentDialogueMedia);
        const remote = makeRemoteStore(
          userId,
          pairId,
          role,
          (accepted, mediaUrls) => {
            if (isShown()) core.acceptSnapshot(accepted, true, mediaUrls);
          },
          async () => {
            if (!fitting()) await core.refresh().catch(() => {});
            const full = fitting();
            if (!full) throw new Error(core.owner() === userId ? 'NETWORK_UNAVAILABLE' : 'ACCOUNT_CHANGED');
            return full;
          },
          plainStore(services.storage, readable),
          () => {
            if (isShown()) reset(pairId);
          },
          state.get().snapshot,
        );
        state.change({ remote });
      });
      return () => {
        stopped = true;
        state.change({ remote: undefined });
      };
    },
  };
}

/**
 * Repeats the work with longer and longer pauses, until the returned function is called. When the person comes back to
 * the application, the work is done at once.
 */
export function keepTrying(work: () => Promise<void>, foreground: LifecycleWatch): () => void {
  let attempt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running = false;
  let asked = false;
  let stopped = false;

  const wait = () => {
    if (stopped) return;
    timer = setTimeout(run, retryDelay(attempt));
    attempt += 1;
  };
  const run = async () => {
    clearTimeout(timer);
    if (running) {
      asked = true;
      return;
    }
    if (foreground.lifecycle() !== 'active') return wait();
    running = true;
    do {
      asked = false;
      await work().catch(() => {});
    } while (asked && !stopped);
    running = false;
    wait();
  };

  wait();
  const stopWatching = foreground.watchLifecycle((lifecycle) => {
    if (lifecycle === 'active') void run();
  });
  return () => {
    stopped = true;
    clearTimeout(timer);
    stopWatching();
  };
}
