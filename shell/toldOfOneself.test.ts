import { aloneKey, outboxKey } from '@/cloud/outbox/outboxKey';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { PairState } from '@/domain/records/pairState';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { isToldElsewhere, syncPresentation } from '@/ui/sync/syncPresentation';
import { createPairStore } from './pairStore';

const settled = () => new Promise((resolve) => setTimeout(resolve, 5));
let stop = () => {};
afterEach(() => stop());

const answers = [0, 1, 2].map(() => ({ choices: [], text: 'Люблю тишину' }));
const nuances: StoreAction = { type: 'MY_NUANCES_SAVE', person: 'partner', revision: 'r', answers };
const event = { id: 'pair-date:anniversary', profileKey: 'anniversary', title: 'Вместе', date: '' } as const;
const anniversary: StoreAction = { type: 'EVENT_SAVE', event: { ...event, isoDate: '2026-12-16' } };

/**
 * On her first evening as Gleb's guest, Anna does this in the underground, and he leaves before it arrives. Her phone
 * takes it home, where the server refuses it, since it was for Gleb. She presses the capsule «Не удалось обновить».
 */
test.each([
  ['«Мои тонкости», alone', nuances, undefined],
  ['«Мои тонкости», with Boris', nuances, 'boris'],
  ['an anniversary, alone', anniversary, undefined],
])('«Не удалось обновить» goes when she presses it: %s', async (_, action, companion) => {
  const glebs = { userId: 'anna', pairId: 'glebs' };
  const item = { id: 'old', place: 0, action: { ...action, to: 'gleb' } };
  const seed = pairState({ calendarStartedAt: Date.now() });
  const told = { companion: undefined as string | undefined };
  const remote = {
    userId: 'anna',
    pairId: 'home',
    person: 'me',
    restore: async (known: PairState) => known,
    read: async () => seed,
    uploadAction: async (each: StoreAction) => each,
    // As `refuseForOthers` does it.
    send: async (_id: string, each: StoreAction) => {
      if (each.to && each.to !== told.companion) throw new Error('STALE_ACTION');
      return reducer(seed, each);
    },
    subscribe: () => () => {},
  } as unknown as RemoteStore;
  const store = createPairStore(remote, seed, {
    storage: memoryStorage({
      [aloneKey(glebs)]: JSON.stringify({ person: 'partner', companion: 'gleb', said: [] }),
      [`${outboxKey(glebs)}:item:old`]: JSON.stringify(item),
    }),
    foreground: { lifecycle: () => 'active', watchLifecycle: () => () => {} },
    id: () => crypto.randomUUID(),
    toast: () => {},
    pair: () => ({ connected: told.companion !== undefined, companion: told.companion, isNew: undefined }),
    askNotifications: () => {},
    reportDiagnostic: () => {},
    trackAnalyticsAction: () => {},
    trackActivityMetrics: () => {},
  });
  stop = store.start(remote, seed);
  await settled();
  expect(store.sync.get().items).toMatchObject([{ id: 'old', error: 'STALE_ACTION' }]);
  told.companion = companion;
  for (let press = 0; press < 3; press += 1) await store.sync.get().retry();
  const { items, status } = store.sync.get();
  expect(isToldElsewhere(items, status) ? null : syncPresentation(status)).toBeNull();
});
