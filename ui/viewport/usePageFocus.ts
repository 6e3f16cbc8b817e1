import { useEffect, useRef } from 'react';
import type { View } from 'react-native';
import { focusHeading } from '@/platform/input/keyControl';

/**
 * Moves the focus of screen readers to the heading of a page when the page appears, and again with every new `key`. The
 * focus would otherwise be lost with the button that opened the page. Give the returned ref to the page. A page that
 * moves in gets the focus only once it has `arrived`, since screen readers skip what is out of sight.
 */
export function usePageFocus(key?: string | number, arrived = true) {
  const page = useRef<View>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `key` means that the view shows another page
  useEffect(() => {
    if (arrived && page.current) focusHeading(page.current);
  }, [key, arrived]);
  return page;
}
