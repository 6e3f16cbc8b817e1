import { createContext, useCallback, useContext, useEffect } from 'react';
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native';

/** Hears how far the main list of a tab is scrolled. */
export const MainListScroll = createContext<(offset: number) => void>(() => {});

/** Hears where the first controls of a tab end, while its main list is at the top. The mascot stands below. */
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
