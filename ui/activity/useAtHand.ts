import { useContext, useEffect, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { ActivityAtHand } from './activityContexts';

/** From `begin` to `end`, while somebody drags this card or types in it, the cards around it aren't exchanged. */
export function useAtHand(by: 'finger' | 'keyboard') {
  const hold = useContext(ActivityAtHand);
  const release = useRef<(() => void) | undefined>(undefined);
  const end = useLatest(() => {
    release.current?.();
    release.current = undefined;
  });
  const begin = useLatest(() => {
    end();
    release.current = hold?.(by);
  });
  useEffect(() => end, [end]);
  return { begin, end };
}
