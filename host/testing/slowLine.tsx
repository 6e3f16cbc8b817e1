import { act } from '@testing-library/react-native';
import { type ReactNode, useCallback, useSyncExternalStore } from 'react';
import type { OutboxItem, SyncPhase } from '@/cloud/outbox/outboxItems';
import { createWatchedState } from '@/domain/base/watchedState';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { uid } from '@/store/newIds';
import { type Store, StoreContext, useApp } from '@/store/storeContext';
import { type Sync, SyncContext } from '@/ui/sync/syncContext';

type Resolver = Pick<Store, 'resolveActivityAnswer'>;
type Changes = Partial<Resolver> & { confirmedState?: PairState; items?: OutboxItem[]; phase?: SyncPhase };

/**
 * A connection on which the server confirms only what the test says. Whatever is done on a screen that is mounted with
 * `over` waits in the outbox until then.
 */
export function slowLine(confirmedState: PairState) {
  const retry = jest.fn(async () => {});
  const discard = jest.fn(async (_id: string) => {});
  const status = { phase: 'ready', pending: 0 } as const;
  const sync = createWatchedState<Sync>({ confirmedState, items: [], status, retry, discard });
  const resolver = createWatchedState<Resolver>({ resolveActivityAnswer: async (answer) => answer });

  const change = ({ phase, resolveActivityAnswer, ...changes }: Changes) =>
    act(async () => {
      if (resolveActivityAnswer) resolver.change({ resolveActivityAnswer });
      const { items = sync.get().items } = changes;
      const { phase: before } = sync.get().status;
      sync.change({ ...changes, status: { phase: phase ?? before, pending: items.length } });
    });
  return {
    retry,
    discard,
    over: (screen: ReactNode) => <Over {...{ sync, resolver }}>{screen}</Over>,
    change,
    /** The server refuses all that waits. */
    refuse: (error: string) =>
      change({ items: sync.get().items.map((item) => ({ ...item, error })), phase: 'blocked' }),
  };
}

type Watched<State> = ReturnType<typeof createWatchedState<State>>;
type Props = { sync: Watched<Sync>; resolver: Watched<Resolver>; children: ReactNode };

function Over({ sync, resolver, children }: Props) {
  const app = useApp();
  const { resolveActivityAnswer } = useSyncExternalStore(resolver.subscribe, resolver.get);
  const { dispatch } = app;
  const enqueue = useCallback(
    (action: StoreAction) => {
      dispatch(action);
      // A draft stays on the device.
      if (action.type !== 'QUESTION_DRAFT')
        sync.change({ items: [...sync.get().items, { id: uid(), action }] });
    },
    [sync, dispatch],
  );
  return (
    <StoreContext value={{ ...app, dispatch: enqueue, resolveActivityAnswer }}>
      <SyncContext value={sync}>{children}</SyncContext>
    </StoreContext>
  );
}

/** The starts and answers among the actions, as the outbox holds them. */
export const queued = (actions: readonly OutboxItem['action'][]): OutboxItem[] =>
  actions
    .filter(({ type }) => type.startsWith('SCENARIO_'))
    .map((action, place) => ({ id: `item-${place}`, action }));
