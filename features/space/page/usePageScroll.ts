import type { ScrollViewProps } from 'react-native';
import { useMainListScroll } from '@/host/tabs/mainListScroll';
import { fadingEdges } from '@/ui/glass/fadingEdges';
import { GLASS_SCROLL_BOTTOM } from '@/ui/glass/glassContexts';
import { usePageMargins } from '@/ui/viewport/usePageMargins';

/** What scrolls away under the toolbar isn't cut off there. */
export const underToolbar = fadingEdges(6, 'head');

/** It stands above the bar until the page is scrolled, so a short page must scroll as well once it reaches down there. */
const MASCOT_HEIGHT = 96;

/** What the lists of notes and wishes have in common. */
export function usePageScroll() {
  return {
    ...underToolbar,
    onScroll: useMainListScroll(),
    scrollEventThrottle: 32,
    showsVerticalScrollIndicator: false,
    // The sheets that open from here are within it, and a first tap in them must not go to the keyboard.
    keyboardShouldPersistTaps: 'handled',
    contentContainerStyle: {
      paddingTop: 8,
      ...usePageMargins(),
      paddingBottom: GLASS_SCROLL_BOTTOM + MASCOT_HEIGHT,
    },
  } satisfies ScrollViewProps;
}
