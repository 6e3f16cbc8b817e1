/*
 * Checks the lease against a fake screen that records every lock and can be told to fail.
 * Acquiring and releasing only queue their work, so the tests let the queue settle before they
 * look at the screen.
 */
import { orientationLease } from './orientationLease';

/**
 * A timer fires only after the pending promise callbacks, so by then the queued steps have run.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

function phone() {
  const screen = { lock: 'any', locks: [] as string[], fails: false };
  const adapter = {
    read: async () => screen.lock,
    lock: async (value: string) => {
      if (screen.fails) throw new Error('The system refuses.');
      screen.lock = value;
      screen.locks.push(value);
    },
  };
  return { screen, acquire: orientationLease(adapter, 'upright') };
}

test('the screen stays locked until nobody holds it any more', async () => {
  const { screen, acquire } = phone();
  const releases = [acquire(), acquire()];
  await settle();
  releases[0]?.();
  // A repeated release isn't counted. Otherwise the holders would drop to 0 and the screen would
  // unlock under the second one.
  releases[0]?.();
  await settle();
  expect(screen.locks).toEqual(['upright']);
  releases[1]?.();
  // Taken before the queued unlock has its turn: that step then counts one holder and leaves the
  // lock alone.
  const releaseNext = acquire();
  await settle();
  expect(screen.lock).toBe('upright');
  releaseNext();
  await settle();
  expect(screen.lock).toBe('any');
});

test('whoever is gone before its turn locks nothing', async () => {
  const { screen, acquire } = phone();
  acquire()();
  await settle();
  expect(screen.locks).toEqual([]);
});

test('a lock that could not be taken back is taken back with the next one', async () => {
  const { screen, acquire } = phone();
  const release = acquire();
  await settle();
  screen.fails = true;
  release();
  await settle();
  screen.fails = false;
  // The first step finds no holder and locks nothing. The second still finds the earlier lock
  // remembered and restores it.
  acquire()();
  await settle();
  expect(screen.lock).toBe('any');
});
