import { createContext, useCallback, useContext, useEffect } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

/** Each tab calls this function with how far its main list is scrolled. */
export const MainListScroll = createContext<(offset: number) => void>(() => {});

/**
 * Each tab calls this function with the height at which its first controls end while its main list is at the top. The
 * floating mascot shows only if there is room for it below them.
 */
export const FirstControlsEnd = createContext<(end: number) => void>(() => {});

/** What the main list of a tab takes as `onScroll`. */
export function useMainListScroll() {
  const report = useContext(MainListScroll);
  useEffect(() => report(0), [report]);
  return useCallback(
    ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => report(nativeEvent.contentOffset.y),
    [report],
  );
}
