import { useEffect, useRef } from 'react';
import type { StoreAction } from '@/store/actions';
import { useApp } from '@/store/storeContext';

/**
 * Does what nobody has pressed for: it follows from the state. The same action is never sent twice in a row. An older or
 * a newer server may answer without taking it, and would be asked again by every phone, without end.
 *
 * @param action with no time in it, and nothing while there is nothing to do
 */
export function useAutomaticAction(action: StoreAction | undefined): void {
  const { dispatch } = useApp();
  const last = useRef<string>(undefined);
  const wanted = action && JSON.stringify(action);
  useEffect(() => {
    if (!wanted || wanted === last.current) return;
    last.current = wanted;
    dispatch(JSON.parse(wanted));
  }, [wanted, dispatch]);
}
