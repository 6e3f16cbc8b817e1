import { useContext, useEffect, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { ActivityAtHand } from './activityContexts';

/** Keeps what lies around this card as it is, from `begin` to `end`. */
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
