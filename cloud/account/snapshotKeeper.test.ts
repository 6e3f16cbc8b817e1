import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { gate } from '@/cloud/testing/outboxHarness';
import type { AccountSnapshot } from '@/domain/records/account';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { memoryWindows } from '@/platform/testing/memoryWindows';
import { pairState } from '@/store/testing/pairState';
import { snapshotKey, storedSnapshot } from './snapshotCache';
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
  const storage = memoryStorage();
  /** The sections that the last write has stored. */
  let sections: (string | undefined)[] = [];
  const setItems = async (values: ReadonlyMap<string, string>) => {
    await disk();
    await storage.setItems(values);
    written.push(JSON.parse(values.get(snapshotKey('anna')) ?? '{}').snapshot?.revision);
    sections = [...values.keys()]
      .filter((key) => key !== snapshotKey('anna'))
      .map((key) => key.split(':').at(-1));
  };
  const keeper = createSnapshotKeeper({ ...storage, setItems }, failed);
  return {
    ...keeper,
    storage,
    written,
    failed,
    sections: () => sections,
    keep: (revision: number, more?: Partial<AccountSnapshot>) =>
      keeper.keep(accountSnapshot({ revision, ...more })),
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

test('only sections that have changed are written, also after a start', async () => {
  const { keep, flush, read, sections, storage } = keeperOn();
  const state = pairState({ wishCategories: { me: ['Дом'], partner: [] } });
  keep(1, { state });
  await flush();
  expect(sections()).toContain('notes');

  const changed = { ...state, selfName: 'Аня', wishCategories: { me: ['Дом', 'Дача'], partner: [] } };
  keep(2, { state: changed });
  await flush();
  expect(sections()).toEqual(['wishCategories']);

  expect((await read('anna'))?.state).toEqual(changed);
  // As it comes from the server: all sections are new objects, but equal to the old ones.
  keep(3, { state: JSON.parse(JSON.stringify({ ...changed, wishCategories: state.wishCategories })) });
  await flush();
  expect(sections()).toEqual(['wishCategories']);

  keep(4, { state: undefined, pair: undefined });
  await flush();
  expect(await storage.keys()).toEqual([snapshotKey('anna'), `${snapshotKey('anna')}:alone:mediaUrls`]);
});

test('two windows never mix what they have: the tags of a copy belong to its sections', async () => {
  const storage = memoryStorage();
  const openWindow = memoryWindows();
  const window = () => createSnapshotKeeper(storage, () => {}, openWindow());
  const [first, second] = [window(), window()];
  const copy = (revision: number, ...wishes: string[]) => {
    const state = pairState({ wishCategories: { me: wishes, partner: [] } });
    return accountSnapshot({ revision, state, sectionTags: { wishCategories: wishes.join() || 'none' } });
  };
  const both = copy(1, 'Дом', 'Дача');
  for (const [keeper, snapshot] of [
    [first, both],
    [second, copy(2, 'Дом')],
    // For the first keeper only the revision is new. But the second has written other categories meanwhile.
    [first, { ...both, revision: 3 }],
  ] as const) {
    keeper.keep(snapshot);
    await keeper.flush();
  }
  const stored = await window().read('anna');
  expect([stored?.sectionTags?.wishCategories, stored?.state?.wishCategories.me]).toEqual([
    'Дом,Дача',
    ['Дом', 'Дача'],
  ]);
});

test('a copy that was read ahead counts only if nobody has written since', async () => {
  const storage = memoryStorage();
  const other = createSnapshotKeeper(storage, () => {});
  const write = async (revision: number) => {
    other.keep(accountSnapshot({ revision }));
    await other.flush();
  };
  await write(1);
  const start = () => {
    const early = storedSnapshot(storage, 'anna');
    const getItem = jest.fn(storage.getItem);
    const keeper = createSnapshotKeeper(
      { ...storage, getItem },
      () => {},
      undefined,
      () => early,
    );
    return { early, read: async () => [(await keeper.read('anna'))?.revision, getItem.mock.calls.length] };
  };
  const [first, second] = [start(), start()];
  await Promise.all([first.early, second.early]);
  expect(await first.read()).toEqual([1, 1]);
  await write(2);
  expect(await second.read()).toEqual([2, 2]);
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
  const { keep, flush, written, failed, sections } = keeperOn(disk);
  for (const revision of [1, 2]) {
    keep(revision);
    await flush();
  }
  expect([failed.mock.calls.length, written]).toEqual([1, [2]]);
  expect(sections()).toContain('notes');
});
