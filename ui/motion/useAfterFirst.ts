import { useEffect, useState } from 'react';
import { afterFrame } from '@/platform/afterFrame';

/**
 * False for the first drawing, which then has only what answers the press, and true right after it. The rest comes in
 * one piece: as a deferred value it would be drawn in slices, and wait for every frame of what moves meanwhile.
 */
export function useAfterFirst(atOnce = false): boolean {
  const [after, setAfter] = useState(atOnce);
  useEffect(() => afterFrame(() => setAfter(true)), []);
  return after;
}
