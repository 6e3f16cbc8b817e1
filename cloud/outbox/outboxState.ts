import { isOutage, type SyncPhase, type SyncStatus } from './outboxItems';

/**
 * What the outbox is doing, as plain data. `createSyncQueue` keeps it, and changes it only by the functions below.
 *
 * A flush is one round: it sends the waiting items one after another and then reads the server's state, unless a reply
 * has brought that already. There is never more than one at a time:
 *
 *     unread ── started ──▶ resting ── begun ──▶ flushing ── ended ──▶ resting
 *
 * From each of these stages it may become `stopped`, for good.
 */
export type OutboxState = {
  /** "unread": what an earlier run has left on the device hasn't been read yet. */
  stage: 'unread' | 'resting' | 'flushing' | 'stopped';
  /** While it is "offline", nothing is sent until a timer, the person or the returned connection begins a flush. */
  phase: SyncPhase;
  /** Why something has failed: the code of the refusal or the outage. It stays while the next flush tries again. */
  code?: string;
  /** Something has failed, and since then no flush has ended without a failure. */
  failed: boolean;
  /** The last flush couldn't read the server's state, and not for lack of a connection. */
  readFailed: boolean;
  /** The running flush tries something again that has failed before. */
  retrying: boolean;
  /**
   * What was asked for while a flush is running:
   *
   * - `read`: the server's state once more, since the partner may have changed something
   * - `reconnect`: another flush at once, since the connection may be back
   * - `retry`: to send again all that was refused, since the person wants it
   */
  asked: { read?: boolean; reconnect?: boolean; retry?: boolean };
  /** Failed attempts in a row: the more there are, the longer the wait before the next one. */
  attempts: number;
};

export const unreadOutbox: OutboxState = {
  stage: 'unread',
  phase: 'ready',
  failed: false,
  readFailed: false,
  retrying: false,
  asked: {},
  attempts: 0,
};

type Change<Details extends unknown[] = []> = (state: OutboxState, ...details: Details) => OutboxState;

/** The device has been read. `refused` says whether an earlier run has left something that was refused. */
export const started: Change<[refused: boolean]> = (state, refused) => ({
  ...state,
  stage: 'resting',
  failed: refused,
});

export const stopped: Change = (state) => ({ ...state, stage: 'stopped' });

export const begun: Change = (state) => ({
  ...state,
  stage: 'flushing',
  phase: 'sending',
  retrying: state.failed,
});

/** The running flush comes to an item that was refused before, and sends it again. */
export const triedAgain: Change = (state) => ({ ...state, retrying: true });

export const refused: Change<[code: string]> = (state, code) => ({
  ...state,
  phase: 'blocked',
  code,
  failed: true,
});

export const connectionLost: Change<[code: string]> = (state, code) => ({
  ...state,
  phase: 'offline',
  code,
  failed: true,
});

/** The running flush begins to read the server's state. Whoever has asked for a read until now gets this one. */
export const readBegun: Change = (state) => ({
  ...state,
  retrying: state.retrying || state.failed,
  asked: { ...state.asked, read: false },
});

/**
 * The running flush has done what it could, without losing the connection.
 *
 * @param refusal the error of the first item that is still refused
 * @param readFailure the error with which reading the server's state has failed
 */
export const flushed: Change<[refusal?: string, readFailure?: string]> = (state, refusal, readFailure) => {
  const code = refusal ?? readFailure;
  const failed = code !== undefined;
  return {
    ...state,
    phase: failed ? 'blocked' : 'ready',
    code,
    failed,
    readFailed: readFailure !== undefined,
    attempts: failed ? state.attempts : 0,
  };
};

/** No refused item is left in the queue. So all is well again, unless the server's state couldn't be read either. */
export const forgiven: Change = (state) =>
  state.phase === 'blocked' && !state.readFailed
    ? { ...state, phase: 'ready', code: undefined, failed: false }
    : state;

/** Remembers in `asked` what somebody wants while a flush is running. */
export const askedFor: Change<[what: keyof OutboxState['asked']]> = (state, what) => ({
  ...state,
  retrying: state.retrying || what === 'retry',
  asked: { ...state.asked, [what]: true },
});

/** The person wants everything tried again. `failed` makes the next flush show as `retrying`. */
export const retryBegun: Change = (state) => ({ ...state, phase: 'sending', failed: true });

/** `retryLater` has planned another attempt. With each one, the wait before the next gets longer. */
export const retryPlanned: Change = (state) => ({ ...state, attempts: state.attempts + 1 });

/**
 * The running flush is over. Gives the next state, and what to do now: try again all that was refused ("retry"), begin
 * another flush, or rest. When the flush has lost the connection, another one begins at once only if the connection may
 * be back or the person has asked for it. Otherwise the timer of `retryLater` begins it.
 *
 * @param sendable whether an item waits that can be sent now
 */
export function ended(state: OutboxState, sendable: boolean): [OutboxState, 'retry' | 'flush' | 'rest'] {
  const { stage, asked, phase } = state;
  if (stage === 'stopped') return [state, 'rest'];
  const rested: OutboxState = { ...state, stage: 'resting', retrying: false, asked: {} };
  if (asked.retry) return [rested, 'retry'];
  const goesOn = asked.reconnect || (phase !== 'offline' && (asked.read || sendable));
  return [rested, goesOn ? 'flush' : 'rest'];
}

export function statusOf(state: OutboxState, pending: number): SyncStatus {
  const { phase, code, failed, readFailed } = state;
  const retrying = state.stage === 'flushing' && state.retrying;
  return {
    phase,
    pending,
    code,
    failed,
    retrying: retrying && phase !== 'offline',
    recovering: retrying && phase === 'sending' && isOutage(code),
    ...(readFailed && { readFailed }),
  };
}
