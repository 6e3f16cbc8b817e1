/*
 * Checks what `ended` decides once a flush is over. The states are built with the outbox's own
 * functions from three flushes: one still running, one that lost the connection and one with a
 * refusal.
 */
import {
  askedFor,
  begun,
  connectionLost,
  ended,
  flushed,
  type OutboxState,
  refused,
  started,
  stopped,
  unreadOutbox,
} from './outboxState';

const flushing = begun(started(unreadOutbox, false));
const offline = connectionLost(flushing, 'NETWORK_UNAVAILABLE');
const blocked = refused(flushing, 'STALE_ACTION');

// `sendable` alone begins another flush, unless the phase is `offline`: there only `reconnect` or
// `retry` counts. `stopped` outweighs everything, even a `retry` asked for before.
test.each<[string, OutboxState, boolean, ReturnType<typeof ended>[1]]>([
  ['all is sent', flushed(flushing), false, 'rest'],
  ['the partner has done something since', askedFor(flushed(flushing), 'read'), false, 'flush'],
  ['there is something new', flushed(flushing), true, 'flush'],
  ['there is something new beside what was refused', flushed(blocked, 'STALE_ACTION'), true, 'flush'],
  ['a read was broken off for something new', flushing, true, 'flush'],
  ['the line is lost, whatever has come up', askedFor(offline, 'read'), true, 'rest'],
  ['the line is back', askedFor(offline, 'reconnect'), false, 'flush'],
  ['the person has asked for more', askedFor(askedFor(offline, 'reconnect'), 'retry'), true, 'retry'],
  ['nobody looks any more', stopped(askedFor(flushing, 'retry')), true, 'rest'],
])('after a flush, when %s', (_when, state, sendable, next) => {
  expect(ended(state, sendable)[1]).toBe(next);
});
