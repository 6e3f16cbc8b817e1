/*
 * Shows the cloud sync capsule three times, each under a context of its own that holds one fixed
 * status, an empty list of items and the same retry.
 */
import type { SyncStatus } from '@/cloud/outbox/outboxItems';
import { createWatchedState } from '@/domain/base/watchedState';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { emptyState } from '@/store/emptyState';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { SyncContext } from '@/ui/sync/syncContext';

const statuses: Record<string, SyncStatus> = {
  offline: { phase: 'offline', pending: 1 },
  recovering: { phase: 'sending', pending: 1, recovering: true, retrying: true },
  blocked: { phase: 'blocked', pending: 1, failed: true },
};

/**
 * Settles after three seconds and never rejects. It doesn't touch the status, so an exhibit keeps
 * its state after a retry.
 */
const retry = () => new Promise<void>((resolve) => setTimeout(resolve, 3000));

export default function Sync() {
  return (
    <Showcase>
      {Object.entries(statuses).map(([name, status]) => (
        <Exhibit key={name} name={name}>
          <SyncContext value={createWatchedState({ confirmedState: emptyState, status, items: [], retry })}>
            <CloudSyncCapsule />
          </SyncContext>
        </Exhibit>
      ))}
    </Showcase>
  );
}
