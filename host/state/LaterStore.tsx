import { createContext, type ReactNode, useDeferredValue, useState } from 'react';
import { type Store, StorePlace, useApp } from '@/store/storeContext';

type Props = { outOfSight: boolean; children: ReactNode };

/** Around what is out of sight: there a change of the pair's state is drawn later, after all that shows. */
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
