import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/rootReducer';

/** What a state comes to by actions, which may be as broken as they arrive. For tests. */
export function run(state: PairState, ...actions: object[]): PairState {
  return actions.reduce((current: PairState, action) => reducer(current, action as StoreAction), state);
}
