import { activeDateSession } from '@/store/dates/dateSessions';
import { type Fate, fateOf } from '@/ui/sync/fate';
import type { Sync } from '@/ui/sync/syncContext';

/** The start or finish of a date that this device has sent; `id` is that of the session. */
export type DateActionRequest = { kind: 'start' | 'finish'; id: string; materialId: string };

/** How far the request has come. */
export function dateActionPhase({ kind, id, materialId }: DateActionRequest, sync: Sync): Fate {
  const type = kind === 'start' ? 'DATE_SESSION_START' : 'DATE_SESSION_FINISH';
  return fateOf(
    {
      isIn: (action) => action.type === type && action.id === id,
      isConfirmed(confirmed) {
        const own = confirmed.dateSessions.find((session) => session.id === id);
        if (kind === 'finish') return own?.endedAt !== undefined;
        // Of two starts at once the partner's may have won: the date is on all the same.
        return Boolean(own ?? activeDateSession(confirmed, materialId));
      },
    },
    sync,
  );
}
