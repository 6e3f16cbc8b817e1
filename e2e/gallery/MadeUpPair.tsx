/*
 * Wraps a page in two contexts that it builds itself: a fixed account and a store whose state
 * lives in this component. An action goes through `dispatch` into the application's own `reducer`,
 * and the result draws the page again. Both contexts take the two nicknames from the same `pair`,
 * so they agree at first.
 */
import { type ReactNode, useContext, useState } from 'react';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { createDeviceValues } from '@/host/device/deviceValues';
import { storage } from '@/platform/storage/storage';
import { initialState } from '@/store/initialState';
import { reducer } from '@/store/reducer';
import { type Store, StoreContext } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';

/**
 * `initialState` is spread first, so the values below it win. Anything not named here keeps its
 * initial value.
 */
const pair: PairState = {
  ...initialState,
  hydrated: true,
  selfName: 'Аня',
  partnerName: 'Олег',
  activityPoints: 128,
  rewardCounts: { [RUBY_VERSION]: 1 },
};
/**
 * The cast hides that just `snapshot` exists here. A component that reads another field of the
 * account gets `undefined`, with no complaint from the types.
 */
const account = {
  snapshot: {
    profile: { nickname: pair.selfName },
    pair: { id: 'pair', role: 'me', connected: true, partner: { nickname: pair.partnerName } },
  },
} as unknown as AccountContextValue;
const deviceValues = createDeviceValues(storage, 'anna', 'pair', 'me');

/** Gives a page of the gallery a store that works, with a pair that exists only on this page. */
export function MadeUpPair({ children }: { children: ReactNode }) {
  const [state, setState] = useState(pair);
  // Without a provider above, this is `undefined`, and `toast` then drops its text quietly.
  const notices = useContext(NoticeContext)?.queue;
  const store: Store = {
    state,
    deviceValues,
    // The updater form matters: two actions dispatched in one event both count, because the second
    // starts from the result of the first.
    dispatch: (action) => setState((before) => reducer(before, action)),
    toast: (text) => notices?.push(text),
    toastMessage: null,
    resolveActivityAnswer: async (answer) => answer,
  };
  return (
    <AccountContext value={account}>
      <StoreContext value={store}>{children}</StoreContext>
    </AccountContext>
  );
}
