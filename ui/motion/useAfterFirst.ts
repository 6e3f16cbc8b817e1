import { useEffect, useState } from 'react';
import { afterFrame } from '@/platform/screen/afterFrame';

/**
 * False in the first render and true right after it. So the first one can be short, with only what has to show at once
 * after a press. The second isn't interrupted: `useDeferredValue` would do so for every frame of a running animation.
 */
export function useAfterFirst(atOnce = false): boolean {
  const [after, setAfter] = useState(atOnce);
  useEffect(() => afterFrame(() => setAfter(true)), []);
  return after;
}
