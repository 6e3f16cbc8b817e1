import { useEffect, useRef, useState } from 'react';
import { isOffline, type OutboxItem } from '@/cloud/outbox/outboxItems';
import type { ActionOf } from '@/store/actions';
import { activeDateSession, dateSessionFor } from '@/store/dates/dateSessions';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';
import { type DateActionRequest, dateActionPhase } from './dateActionPhase';

type Pending = DateActionRequest & { action: ActionOf<'DATE_SESSION_START' | 'DATE_SESSION_FINISH'> };

/** Starts and finishes a date for the person on this phone, and follows both actions until the server has them. */
export function useDateSession(materialId: string, sessionId: string | undefined, active: boolean) {
  const { state, dispatch } = useApp();
  const sync = useSync();
  const { confirmedState, items, status } = sync;
  const [trackedId, setTrackedId] = useState(sessionId);
  const [pending, setPending] = useState<Pending>();
  /** The session that this person has just finished, while the screen offers to keep a moment of it. */
  const [celebrated, setCelebrated] = useState<string>();
  // A ref and not state, or two taps within one frame would both get through.
  const busy = useRef(false);
  useEffect(() => {
    busy.current = pending !== undefined;
  });

  const phase = pending && dateActionPhase(pending, sync);
  if (!active && (pending || celebrated)) {
    setPending(undefined);
    setCelebrated(undefined);
  } else if (pending && (phase === 'saved' || phase === 'waiting')) {
    // Without a connection, only this phone's own state has the new start or end, and not yet `confirmedState`.
    const known = phase === 'saved' ? confirmedState : state;
    setPending(undefined);
    if (pending.kind === 'start') {
      // If both have started the date at the same time, this may be the partner's session.
      setTrackedId(activeDateSession(known, materialId)?.id ?? trackedId);
    } else if (dateSessionFor(known, materialId, pending.id)?.endedBy === state.activePerson) {
      setCelebrated(pending.id);
    }
  }

  const session = dateSessionFor(state, materialId, sessionId ?? trackedId);
  const isAboutIt = ({ action }: OutboxItem) =>
    action.type.startsWith('DATE_SESSION_') && 'id' in action && action.id === session?.id;
  const running = session !== undefined && session.endedAt === undefined;
  return {
    session,
    running,
    pending: pending?.kind,
    failed: phase === 'refused' || phase === 'overtaken',
    /** Whether the start or end of the date is known only to this phone, because it has no connection. */
    waiting: isOffline(status) && items.some(isAboutIt),
    celebrated,
    stopCelebrating: () => setCelebrated(undefined),
    startOrFinish() {
      if (busy.current || !active) return;
      busy.current = true;
      const id = running ? session.id : uid();
      const previous = state.dateSessions.findLast((each) => each.materialId === materialId);
      const action: Pending['action'] = running
        ? { type: 'DATE_SESSION_FINISH', id }
        : { type: 'DATE_SESSION_START', id, materialId, ...(previous && { previousId: previous.id }) };
      setPending({ kind: running ? 'finish' : 'start', id, materialId, action });
      // Keeps the session's id: `dateSessionFor` finds a session that has ended only by its id.
      if (running) setTrackedId(id);
      dispatch(action);
    },
    retry() {
      if (pending && phase === 'overtaken') dispatch(pending.action);
      else void sync.retry().catch(() => {});
    },
  };
}
