import { useEffect, useState } from 'react';
import { afterFrame } from '@/platform/screen/afterFrame';

/**
 * False in the first render, which should hold only what answers the press, and true right after it. That second
 * render comes in one piece: `useDeferredValue` would interrupt it for every frame of a running animation.
 */
export function useAfterFirst(atOnce = false): boolean {
  const [after, setAfter] = useState(atOnce);
  useEffect(() => afterFrame(() => setAfter(true)), []);
  return after;
}
