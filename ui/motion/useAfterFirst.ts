import { useEffect, useState } from 'react';
import { afterFrame } from '@/platform/screen/afterFrame';

/**
 * False in the first render and true right after it. So the first render can be short, with only what has to show at
 * once after a press. `useDeferredValue` isn't used for this, since every frame of a running animation would interrupt
 * the second render.
 */
export function useAfterFirst(atOnce = false): boolean {
  const [after, setAfter] = useState(atOnce);
  useEffect(() => afterFrame(() => setAfter(true)), []);
  return after;
}
