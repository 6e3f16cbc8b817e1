import { createContext, type ReactNode, useDeferredValue, useState } from 'react';
import { type Store, StorePlace, useApp } from '@/store/storeContext';

type Props = { outOfSight: boolean; children: ReactNode };

/** What nobody sees hears of a change in the pair once all that shows has been drawn, and in nobody's way. */
export function LaterStore({ outOfSight, children }: Props) {
  const store = useApp();
  const later = useDeferredValue(store);
  const [Place] = useState(() => createContext<Store | null>(null));
  return (
    <StorePlace value={Place}>
      <Place value={outOfSight ? later : store}>{children}</Place>
    </StorePlace>
  );
}
