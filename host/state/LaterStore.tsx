import { createContext, type ReactNode, useDeferredValue, useState } from 'react';
import { type Store, StorePlace, useApp } from '@/store/storeContext';

type Props = { outOfSight: boolean; children: ReactNode };

/**
 * Stands around a screen that may be out of sight. While it is hidden, changes reach it after all screens that show.
 */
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
