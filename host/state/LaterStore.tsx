import { createContext, type ReactNode, useDeferredValue, useState } from 'react';
import { type Store, StorePlace, useApp } from '@/store/storeContext';

type Props = { outOfSight: boolean; children: ReactNode };

/**
 * Gives the store to a screen that may be out of sight. While the screen is hidden, it renders a change only after all
 * visible screens have done so.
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
