import { activeDateSession } from '@/store/dates/dateSessions';
import { type Fate, fateOf } from '@/ui/sync/fate';
import type { Sync } from '@/ui/sync/syncContext';

/** The start or finish of a date that this device has sent; `id` is that of the session. */
export type DateActionRequest = { kind: 'start' | 'finish'; id: string; materialId: string };

/** Whether the request is saved on the server, on its way, waiting for a connection, or has failed. */
export function dateActionPhase({ kind, id, materialId }: DateActionRequest, sync: Sync): Fate {
  const type = kind === 'start' ? 'DATE_SESSION_START' : 'DATE_SESSION_FINISH';
  return fateOf(
    {
      isIn: (action) => action.type === type && action.id === id,
      isConfirmed(confirmed) {
        const own = confirmed.dateSessions.find((session) => session.id === id);
        if (kind === 'finish') return own?.endedAt !== undefined;
        // If both people start the date at the same time, the server may keep only the partner's session. The date has
        // begun in that case, too.
        return Boolean(own ?? activeDateSession(confirmed, materialId));
      },
    },
    sync,
  );
}
