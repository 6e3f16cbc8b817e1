/*
 * Checks how `afterFlush` ranks what has come up during a flush: each row lays its changes over a
 * quiet end and names the expected next step.
 */
import { afterFlush, type FlushEnd } from './flushEnd';

const quiet: FlushEnd = {
  stopped: false,
  phase: 'ready',
  retryWaits: false,
  restart: false,
  reread: false,
  sendable: false,
};

// The last three rows fix the precedence: `stopped` wins over `retryWaits`, and that over
// `restart`.
test.each<[Partial<FlushEnd>, ReturnType<typeof afterFlush>]>([
  [{}, 'rest'],
  [{ reread: true }, 'flush'],
  [{ sendable: true }, 'flush'],
  [{ sendable: true, phase: 'blocked' }, 'flush'],
  // An aborted read leaves the phase as it was.
  [{ sendable: true, phase: 'sending' }, 'flush'],
  [{ sendable: true, reread: true, phase: 'offline' }, 'rest'],
  [{ sendable: true, reread: true, phase: 'storage' }, 'rest'],
  [{ restart: true, phase: 'offline' }, 'restart'],
  [{ restart: true, retryWaits: true, phase: 'storage' }, 'retry'],
  [{ restart: true, retryWaits: true, sendable: true, stopped: true }, 'rest'],
])('%j: %s', (changes, next) => {
  expect(afterFlush({ ...quiet, ...changes })).toBe(next);
});
