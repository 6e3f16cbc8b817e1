import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { pairState } from '@/store/testing/pairState';
import type { AccountState } from './accountCore';
import { createShownAccount } from './shownAccount';

const state: AccountState = {
  resolved: true,
  loading: false,
  error: '',
  authNotice: '',
  deleted: false,
  pendingCode: '',
  timesFollowed: 0,
  promptAsked: false,
  snapshot: accountSnapshot({ revision: 1, state: pairState() }),
};
const withSnapshot = (fields: object): AccountState => ({
  ...state,
  snapshot: { ...accountSnapshot(), ...state.snapshot, ...fields },
});

test.each<[string, AccountState, boolean]>([
  ['a message', withSnapshot({ revision: 2, state: pairState(), mediaUrls: {}, sectionTags: {} }), false],
  ['a partner who joins', withSnapshot({ pair: { id: 'pair', role: 'me', connected: true } }), true],
  ['another name', withSnapshot({ profile: { ...state.snapshot?.profile, nickname: 'Соня' } }), true],
  ['the first state of a pair', withSnapshot({ state: undefined }), true],
  ['an error', { ...state, error: 'Нет связи' }, true],
  ['a sign-out', { ...state, snapshot: undefined }, true],
])('whether the screens are drawn anew after %s', (_, next, anew) => {
  const shown = createShownAccount();
  expect(shown(state)).toBe(state);
  expect(shown(next)).toBe(anew ? next : state);
});
