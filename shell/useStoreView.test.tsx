import { act, renderHook } from '@testing-library/react-native';
import { createWatchedState } from '@/domain/base/watchedState';
import type { PairStoreView } from './pairStore';
import { useStoreView } from './useStoreView';

test('what somebody does shows at once, though news come before anything is drawn', () => {
  const first = { change: 0 } as PairStoreView;
  const store = createWatchedState<PairStoreView>(first);
  const drawn: number[] = [];
  renderHook(() => drawn.push(useStoreView({ subscribe: store.subscribe, view: store.get }).change));
  act(() => {
    const own = { ...first, change: 1 };
    store.change(own);
    store.change({ change: 2, beforeNews: own });
  });
  expect(drawn.filter((change, index) => change !== drawn[index - 1])).toEqual([0, 1, 2]);
});
