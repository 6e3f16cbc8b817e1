import { useDeferredValue, useSyncExternalStore } from 'react';
import type { PairStoreView } from './pairStore';

type Source = { subscribe: (listener: () => void) => () => void; view: () => PairStoreView };

/**
 * The store as it is to be drawn. What somebody does on this device shows at once. All other changes, such as those by
 * the partner, are drawn as a deferred value, so that they hold up neither animations nor typing.
 */
export function useStoreView({ subscribe, view }: Source): PairStoreView {
  const newest = useSyncExternalStore(subscribe, view);
  const drawn = useDeferredValue(newest);
  const { beforeNews: asked = newest } = newest;
  // The deferred view may still be an older one, without what the person has done last.
  return drawn.change > asked.change ? drawn : asked;
}
