/*
 * Mounts the capsule over a watched sync state and pushes a series of statuses through it, to find
 * out at which of them a screen reader would speak.
 */
import { act, render, screen } from '@testing-library/react-native';
import type { SyncStatus } from '@/cloud/outbox/outboxItems';
import { createWatchedState } from '@/domain/base/watchedState';
import { emptyState } from '@/store/emptyState';
import { CloudSyncCapsule } from './CloudSyncCapsule';
import { type Sync, SyncContext } from './syncContext';

const offline: SyncStatus = { phase: 'offline', pending: 1 };
const trying: SyncStatus = { phase: 'sending', pending: 1, retrying: true, recovering: true };
const ready: SyncStatus = { phase: 'ready', pending: 0 };

test('a lost connection is read out once, and not after every try', () => {
  const sync = createWatchedState<Sync>({
    confirmedState: emptyState,
    status: ready,
    items: [],
    retry: async () => {},
  });
  render(
    <SyncContext value={sync}>
      <CloudSyncCapsule />
    </SyncContext>,
  );
  // `trying` carries `recovering`, which makes the capsule set `aria-live` to "off", and the next
  // `offline` keeps it so. `ready` clears that, so the last loss is polite again. A capsule that
  // isn't drawn counts as silence too.
  const spoken = [offline, trying, offline, trying, offline, ready, offline].map((status) => {
    act(() => sync.change({ status }));
    const { 'aria-live': live, 'aria-label': label } = screen.queryByTestId('sync-capsule')?.props ?? {};
    return live === 'polite' ? label : '';
  });
  expect(spoken).toEqual(['Нет связи', '', '', '', '', '', 'Нет связи']);
});
