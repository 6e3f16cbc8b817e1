import { useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { focusHeading } from '@/platform/input/keyControl';

/**
 * The ref for a page that takes the focus when it comes, and at every new key: the pressed button is gone then. One that
 * moves in takes it once it has `arrived`, since a screen reader passes over what is out of sight.
 */
export function usePageFocus(key?: string | number, arrived = true) {
  const page = useRef<View>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key is a new page in the same frame
  useEffect(() => {
    if (arrived && page.current) focusHeading(page.current);
  }, [key, arrived]);
  return page;
}
