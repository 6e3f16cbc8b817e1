/*
 * Drives `createTurnsByKey` with promises that the test settles by hand, so that the keys of
 * `begun` show which works have started, and in which order.
 */
import { createTurnsByKey } from './turns';

/**
 * A timer fires only after the pending promise callbacks have run, so each work whose turn has
 * come is in `begun` by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('work waits for all earlier work of its key, failed or not, and for no other', async () => {
  const inTurn = createTurnsByKey();
  const begun = new Map<string, { resolve(result: string): void; reject(error: Error): void }>();
  const work = (key: string, name: string) =>
    inTurn(key, () => new Promise<string>((resolve, reject) => begun.set(name, { resolve, reject })));

  const first = work('a', 'first');
  const second = work('a', 'second');
  work('b', 'other');
  await settled();
  expect([...begun.keys()]).toEqual(['first', 'other']);

  begun.get('first')?.reject(new Error('failed'));
  await expect(first).rejects.toThrow('failed');
  // The queue of "a" is still there when its first work has ended.
  work('a', 'third');
  await settled();
  expect([...begun.keys()]).toEqual(['first', 'other', 'second']);

  begun.get('second')?.resolve('done');
  expect(await second).toBe('done');
  await settled();
  expect(begun.has('third')).toBe(true);
});
