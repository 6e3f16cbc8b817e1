/*
 * Puts a test in charge of the line to the server. One watched state holds what the server has
 * confirmed, what waits in the outbox and the phase of the connection. `over` wraps a screen in a
 * provider that feeds this state into the store and sync contexts, and `change` alters it while
 * the screen is mounted.
 */
import { act } from '@testing-library/react-native';
import { type ReactNode, useSyncExternalStore } from 'react';
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { createWatchedState } from '@/domain/base/watchedState';
import type { PairState } from '@/domain/records/pairState';
import { type Store, StoreContext, useApp } from '@/store/storeContext';
import { SyncContext } from '@/ui/sync/syncContext';

type Line = Pick<Store, 'confirmedState' | 'resolveActivityAnswer'> & {
  items: OutboxItem[];
  phase: SyncStatus['phase'];
};

/** For a screen that is mounted `over` it, the server has confirmed only what the test says. */
export function slowLine(confirmedState: PairState) {
  const line = createWatchedState<Line>({
    confirmedState,
    resolveActivityAnswer: async (answer) => answer,
    items: [],
    phase: 'ready',
  });
  // Both only record their calls. An item stays in the outbox until the test itself changes
  // `items`.
  const retry = jest.fn(async () => {});
  const discard = jest.fn(async (_id: string) => {});
  return {
    retry,
    discard,
    over: (screen: ReactNode) => (
      <Provider line={line} retry={retry} discard={discard}>
        {screen}
      </Provider>
    ),
    // Runs inside `act`, so that the screen has rendered the change before the test goes on.
    change: (fields: Partial<Line>) => act(async () => line.change(fields)),
  };
}

type Props = {
  line: ReturnType<typeof createWatchedState<Line>>;
  retry: () => Promise<void>;
  discard: (id: string) => Promise<void>;
  children: ReactNode;
};

function Provider({ line, retry, discard, children }: Props) {
  // Needs a store above it. Only `confirmedState` and `resolveActivityAnswer` are replaced below,
  // so dispatched actions still reach that outer store.
  const app = useApp();
  const { items, phase, ...store } = useSyncExternalStore(line.subscribe, line.get);
  return (
    <StoreContext value={{ ...app, ...store }}>
      <SyncContext
        value={createWatchedState({ items, status: { phase, pending: items.length }, retry, discard })}
      >
        {children}
      </SyncContext>
    </StoreContext>
  );
}

/** The starts and answers among the actions, as the outbox holds them. */
export const queued = (actions: readonly OutboxItem['action'][]): OutboxItem[] =>
  actions
    .filter(({ type }) => type.startsWith('SCENARIO_'))
    .map((action, place) => ({ id: `item-${place}`, action }));
