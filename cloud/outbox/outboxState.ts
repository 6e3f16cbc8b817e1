import { isOutage, type SyncPhase, type SyncStatus } from './outboxItems';

/**
 * Where the outbox stands. A flush sends what can go and then reads, one at a time:
 *
 *     unread ── started ──▶ resting ── begun ──▶ flushing ── ended ──▶ resting
 *
 * and `stopped` from anywhere, for good. Only the functions below make one state of another.
 */
export type OutboxState = {
  stage: 'unread' | 'resting' | 'flushing' | 'stopped';
  /** While it is "offline", nothing is sent until a timer, the person or the returned connection begins a flush. */
  phase: SyncPhase;
  /** Of the refusal or the outage that explains the phase. */
  code?: string;
  /** Something has failed since everything was last well. */
  failed: boolean;
  /** The server's state could not be read. */
  unread: boolean;
  /** The running flush follows a failure. */
  retrying: boolean;
  /** What somebody has asked for while a flush was running. */
  asked: { read?: boolean; reconnect?: boolean; retry?: boolean };
  /** Failed attempts in a row. */
  attempts: number;
};

export const unreadOutbox: OutboxState = {
  stage: 'unread',
  phase: 'ready',
  failed: false,
  unread: false,
  retrying: false,
  asked: {},
  attempts: 0,
};

type Change<Details extends unknown[] = []> = (state: OutboxState, ...details: Details) => OutboxState;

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

/** The running flush tries something that was refused before. */
export const triedAgain: Change = (state) => ({ ...state, retrying: true });

export const refused: Change<[code: string]> = (state, code) => ({
  ...state,
  phase: 'blocked',
  code,
  failed: true,
});

export const lineLost: Change<[code: string]> = (state, code) => ({
  ...state,
  phase: 'offline',
  code,
  failed: true,
});

/** A read that was asked for before is answered by the one that begins now. */
export const readBegun: Change = (state) => ({
  ...state,
  retrying: state.retrying || state.failed,
  asked: { ...state.asked, read: false },
});

/** The flush got through: what is left was refused, by the code of the first. */
export const settled: Change<[refusal?: string, readFailure?: string]> = (state, refusal, readFailure) => {
  const code = refusal ?? readFailure;
  const failed = code !== undefined;
  return {
    ...state,
    phase: failed ? 'blocked' : 'ready',
    code,
    failed,
    unread: readFailure !== undefined,
    attempts: failed ? state.attempts : 0,
  };
};

/** The last refusal is settled, and its alarm ends with it. */
export const forgiven: Change = (state) =>
  state.phase === 'blocked' && !state.unread
    ? { ...state, phase: 'ready', code: undefined, failed: false }
    : state;

export const askedFor: Change<[what: keyof OutboxState['asked']]> = (state, what) => ({
  ...state,
  retrying: state.retrying || what === 'retry',
  asked: { ...state.asked, [what]: true },
});

/** The person wants everything tried again, and is told how it goes. */
export const askedAgain: Change = (state) => ({ ...state, phase: 'sending', failed: true });

export const waitsLonger: Change = (state) => ({ ...state, attempts: state.attempts + 1 });

/**
 * The flush is over, and what follows. After one that could not get through only a returned connection or the person
 * can hurry the next.
 *
 * @param sendable something new can go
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
  const { phase, code, failed, unread } = state;
  const retrying = state.stage === 'flushing' && state.retrying;
  return {
    phase,
    pending,
    code,
    failed,
    retrying: retrying && phase !== 'offline',
    recovering: retrying && phase === 'sending' && isOutage(code),
    ...(unread && { unread }),
  };
}
