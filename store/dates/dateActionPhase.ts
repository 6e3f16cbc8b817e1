import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import { activeDateSession } from './dateSessions';

/** The start or finish of a date that this device has sent; `id` is that of the session. */
export type DateActionRequest = { kind: 'start' | 'finish'; id: string; materialId: string };

/** As much of an entry of the outbox as is needed here. */
type Queued = { action: StoreAction; error?: string };
type Queue = { phase: string };

/**
 * How far the request has come.
 *
 * @param confirmed the state as the server last had it
 * @param failed it is known already that changes can't be stored
 * @param missing the request was in the outbox before, and no longer is
 */
export function dateActionPhase(
  request: DateActionRequest,
  confirmed: Pick<PairState, 'dateSessions'> | null | undefined,
  items: readonly Queued[],
  { phase }: Queue,
  failed = false,
  missing = false,
): 'saved' | 'saving' | 'error' {
  const starts = request.kind === 'start';
  const own = confirmed?.dateSessions?.find(({ id }) => id === request.id);
  // Of two starts at once the partner's may have won: the date is on all the same.
  if (
    starts
      ? own || (confirmed && activeDateSession(confirmed, request.materialId))
      : own?.endedAt !== undefined
  ) {
    return 'saved';
  }

  const type = starts ? 'DATE_SESSION_START' : 'DATE_SESSION_FINISH';
  const item = items.find(({ action }) => action.type === type && action.id === request.id);
  const blocked = item && items.some(({ action, error }) => error && syncDependsOn(action, item.action));
  if (failed || blocked || (missing && !item)) return 'error';
  return item && phase === 'offline' ? 'error' : 'saving';
}
