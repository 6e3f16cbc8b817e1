import { useEffect, useRef } from 'react';
import type { StoreAction } from '@/store/actions';
import { useApp } from '@/store/storeContext';

/**
 * Dispatches an action that follows from the state, without anybody pressing a button. The same action is never sent
 * twice in a row: a server of another version may answer without applying it, and the phone would send it without end.
 *
 * @param action without a time in it, so that the same action is recognised; undefined while there is nothing to do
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
