import type { SyncPhase } from './outboxItems';

/** How things stand when a flush has ended. */
export type FlushEnd = {
  stopped: boolean;
  phase: SyncPhase;
  /** Somebody asked for a retry meanwhile and is waiting for it. */
  retryWaits: boolean;
  /** The connection came back meanwhile. */
  restart: boolean;
  /** The partner changed something meanwhile. */
  reread: boolean;
  /** Something new can be sent. */
  sendable: boolean;
};

/** What comes after a flush. A flush that could not get through waits for its timer, whatever has come up. */
export function afterFlush(end: FlushEnd): 'retry' | 'restart' | 'flush' | 'rest' {
  if (end.stopped) return 'rest';
  if (end.retryWaits) return 'retry';
  if (end.restart) return 'restart';
  const gotThrough = end.phase !== 'storage' && end.phase !== 'offline';
  return gotThrough && (end.reread || end.sendable) ? 'flush' : 'rest';
}
