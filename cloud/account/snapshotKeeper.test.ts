import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { gate } from '@/cloud/testing/outboxHarness';
import { createSnapshotKeeper } from './snapshotKeeper';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

function keeperOn(disk: () => Promise<unknown> = async () => {}) {
  const written: number[] = [];
  const failed = jest.fn();
  const setItem = async (_key: string, text: string) => {
    await disk();
    written.push(JSON.parse(text).snapshot.revision);
  };
  const keeper = createSnapshotKeeper({ setItem }, failed);
  return {
    ...keeper,
    written,
    failed,
    keep: (revision: number) => keeper.keep(accountSnapshot({ revision })),
  };
}

test('the newest is written a moment after the first, or at once when asked', async () => {
  const { keep, flush, written } = keeperOn();
  keep(1);
  await jest.advanceTimersByTimeAsync(200);
  keep(2);
  expect(written).toEqual([]);
  await jest.advanceTimersByTimeAsync(50);
  expect(written).toEqual([2]);
  keep(3);
  await flush();
  expect(written).toEqual([2, 3]);
});

test('what is discarded is never written, even when it was already waiting for the disk', async () => {
  const slow = gate();
  const { keep, flush, discard, written } = keeperOn(() => slow.opened);
  for (const revision of [1, 2]) {
    keep(revision);
    await jest.advanceTimersByTimeAsync(250);
  }
  discard();
  slow.open();
  await flush();
  expect(written).toEqual([1]);
});

test('a full disk is reported, and the next one is tried', async () => {
  const disk = jest.fn().mockRejectedValueOnce(new Error('full'));
  const { keep, flush, written, failed } = keeperOn(disk);
  for (const revision of [1, 2]) {
    keep(revision);
    await flush();
  }
  expect([failed.mock.calls.length, written]).toEqual([1, [2]]);
});
