/*
 * Tests the core alone, with fake timers, a memory storage and a stub for the server, to see which
 * snapshot wins: the device's copy, the server's answer, or one accepted meanwhile. `start` leaves
 * off at 100 ms, when the copy is shown and the answer, due 500 ms after the request, hasn't come.
 * The tests then advance 1000 ms, enough for a second call as well.
 */
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createAccountCore } from './accountCore';
import type { AccountServices } from './accountServices';
import { snapshotTexts } from './snapshotCache';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

const named = (revision: number, nickname: string) =>
  accountSnapshot({
    revision,
    profile: { ...accountSnapshot().profile, nickname, timezone: 'Europe/Moscow' },
  });

/** A device that remembers revision 1, and gets this answer at its start. */
async function start(answer = named(3, 'Анна')) {
  const timeZone = jest.fn(() => 'Europe/Moscow');
  const call = jest.fn(() => new Promise((resolve) => setTimeout(resolve, 500, answer)));
  const isBeingDrawn = jest.fn();
  const core = createAccountCore({
    call: call as unknown as AccountServices['call'],
    firstScreen: { isBeingDrawn },
    storage: memoryStorage(Object.fromEntries(snapshotTexts(named(1, 'Аня')))),
    timeZone,
    beginWithZone() {},
    setCloudMedia() {},
    setDiagnosticOwner() {},
    reportDiagnostic() {},
  } as unknown as AccountServices);
  // The owner comes first: `setOwner` raises the epoch, which would make an `open` already under
  // way obsolete. `open` isn't awaited, since it can't end until the timers are advanced.
  core.setOwner('anna');
  void core.open('anna');
  await jest.advanceTimersByTimeAsync(100);
  return { core, call, timeZone, isBeingDrawn, nickname: () => core.state.get().snapshot?.profile.nickname };
}

test('a start shows what the device remembers, until the server answers', async () => {
  const { core, isBeingDrawn, nickname } = await start();
  expect([nickname(), core.state.get().loading]).toEqual(['Аня', false]);
  expect(isBeingDrawn).toHaveBeenCalledTimes(1);
  await jest.advanceTimersByTimeAsync(1000);
  expect(nickname()).toBe('Анна');
});

test.each([
  ['a newer one stays', 3, 'Аннушка'],
  ['an older one goes', 2, 'Анна'],
])('of what was done meanwhile, %s', async (_what, revision, expected) => {
  const { core, nickname } = await start();
  // The server answers with revision 3. A snapshot accepted meanwhile with 3 isn't older and
  // stays; one with 2 is older and gives way.
  core.acceptSnapshot(named(revision, 'Аннушка'));
  await jest.advanceTimersByTimeAsync(1000);
  expect(nickname()).toBe(expected);
});

test('the time zone is put right also when something done meanwhile was quicker', async () => {
  const { core, call, timeZone } = await start();
  timeZone.mockReturnValue('Asia/Omsk');
  core.acceptSnapshot(named(3, 'Аннушка'));
  await jest.advanceTimersByTimeAsync(1000);
  expect(call).toHaveBeenLastCalledWith('profile', { timezone: 'Asia/Omsk' }, 'anna');
});
