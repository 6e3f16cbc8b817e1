import { type ReactNode, useDeferredValue } from 'react';
import { StoreContext, useApp } from '@/store/storeContext';

type Props = { outOfSight: boolean; children: ReactNode };

/** What nobody sees hears of a change in the pair once all that shows has been drawn, and in nobody's way. */
export function LaterStore({ outOfSight, children }: Props) {
  const store = useApp();
  const later = useDeferredValue(store);
  return <StoreContext value={outOfSight ? later : store}>{children}</StoreContext>;
}
