/*
 * Creates the pair's store once, starts it, and passes its state and functions down through
 * contexts. `useStoreView` turns the store into `ready`, `failed` and `state`: until `ready`, the
 * overlay is up and the children aren't mounted; on failure it offers a new attempt or signing
 * out. The store outlives single renders, so it reaches the account and the notices through
 * `latest`, while a change of `attempt` starts it again.
 */
import { type ReactNode, useContext, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { trackActivityMetrics } from '@/cloud/analytics/deviceActivityAnalytics';
import { trackAnalyticsAction } from '@/cloud/analytics/deviceAnalytics';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import { firstScreen } from '@/cloud/deviceCloud';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { PairState } from '@/domain/records/pairState';
import { useWebUnloadGuard } from '@/host/device/useWebUnloadGuard';
import { lifecycle, watchLifecycle } from '@/platform/running/lifecycle';
import { randomUuid } from '@/platform/running/randomUuid';
import { useLatest } from '@/platform/running/useLatest';
import { isCutOff } from '@/platform/running/webConnection';
import { otherWindows } from '@/platform/storage/openWindows';
import { storage } from '@/platform/storage/storage';
import { useStorageTrouble } from '@/platform/storage/useStorageTrouble';
import { StoreContext } from '@/store/storeContext';
import { GameSessionContext, PartnerUpdatesContext } from '@/ui/activity/activityContexts';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { SyncContext } from '@/ui/sync/syncContext';
import { AiPreferencesDefaults } from './AiPreferencesDefaults';
import { PushRegistration } from './PushRegistration';
import { createPairStore } from './pairStore';
import { useStoreView } from './useStoreView';

type Props = {
  remote: RemoteStore;
  /** The pair's state from the account's last snapshot. The store begins with it. */
  seed: PairState;
  children: ReactNode;
};

/**
 * Gives the screens the pair's state and the functions that change it. Mount a new one for another user or pair, and
 * when the user has another place in the pair ("me" or "partner").
 */
export function RemoteAppProvider({ remote, seed, children }: Props) {
  const account = useAccount();
  const notices = useContext(NoticeContext)?.queue;
  const latest = useLatest(() => ({ account, notices }));

  // The initialiser runs for the first render only, so a later `remote` or `seed` doesn't reach
  // this call. That is why another user or pair needs a new mount, which `AppBootstrap` brings
  // about with its key.
  const [store] = useState(() =>
    createPairStore(remote, account.pairState() ?? seed, {
      storage,
      foreground: { lifecycle, watchLifecycle },
      windows: otherWindows,
      isCutOff,
      id: randomUuid,
      toast(text) {
        const now = latest();
        // Work of the store can finish after a sign-out; its message must not appear to somebody
        // else who has signed in.
        if (now.account.session?.user.id === remote.userId) now.notices?.push(text);
      },
      pair() {
        const pair = latest().account.snapshot?.pair;
        // The snapshot may already belong to another pair; the store then gets `undefined` instead
        // of that pair's data.
        return pair?.id === remote.pairId ? pair : undefined;
      },
      askNotifications: () => latest().account.askNotifications(),
      reportDiagnostic,
      trackAnalyticsAction,
      trackActivityMetrics,
    }),
  );
  // Each increment runs the effect again: React first calls the cleanup that the last `start`
  // returned, then the same store starts anew, with the account's pair state if it has one by now
  // and the seed otherwise.
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the seed is only for the beginning, and each attempt is one.
  useEffect(() => store.start(remote, latest().account.pairState() ?? seed), [store, remote, attempt]);

  const { ready, failed, state, heardOfServer } = useStoreView(store);
  useEffect(() => {
    // A failure counts as well, since the message with its buttons is then the first thing to be
    // seen.
    if (ready || failed) firstScreen.isThere();
  }, [ready, failed]);
  // The snapshot is a boolean, so a count going from 1 to 2 draws nothing anew here, while going
  // from 1 to 0 does.
  const unsent = useSyncExternalStore(store.sync.subscribe, () => store.sync.get().status.pending > 0);
  useWebUnloadGuard(useStorageTrouble() !== undefined && unsent);
  // A new object would redraw the readers of the context. With the memo that happens when `state`
  // changes, not when just `attempt` or `unsent` does.
  const app = useMemo(() => {
    const { deviceValues, dispatch, toast, resolveActivityAnswer } = store;
    return {
      state,
      deviceValues,
      dispatch,
      toast,
      toastMessage: null,
      resolveActivityAnswer,
    };
  }, [store, state]);

  const failure = failed && (
    <>
      <Txt role="alert" size={16}>
        Не удалось прочитать очередь отправки. Данные сохранены на телефоне.
      </Txt>
      <Button title="Попробовать ещё раз" onPress={() => setAttempt(attempt + 1)} />
      <Button title="Выйти из аккаунта" variant="ghost" onPress={account.signOut} />
    </>
  );
  return (
    <StoreContext value={app}>
      <SyncContext value={store.sync}>
        <GameSessionContext value={remote.watchGame}>
          <PartnerUpdatesContext value={remote.watchPartnerUpdates}>
            {/* The cover that has shown since the start goes on here. Another one in its place would only flicker. */}
            <LoadingOverlay visible={!ready} startup content={failure}>
              {ready && (
                <>
                  {children}
                  <AiPreferencesDefaults confirmed={heardOfServer} />
                  <PushRegistration />
                </>
              )}
            </LoadingOverlay>
          </PartnerUpdatesContext>
        </GameSessionContext>
      </SyncContext>
    </StoreContext>
  );
}
