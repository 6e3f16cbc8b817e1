import type { ScrollViewProps } from 'react-native';
import { useMainListScroll } from '@/host/tabs/mainListScroll';
import { fadingEdges } from '@/ui/glass/fadingEdges';
import { GLASS_SCROLL_BOTTOM } from '@/ui/glass/glassContexts';
import { usePageMargins } from '@/ui/viewport/usePageMargins';

/** Lets a scrolled page fade out below the toolbar, where it would be cut off sharply otherwise. */
export const underToolbar = fadingEdges(6, 'head');

/**
 * The mascot covers part of the page above the tab bar until somebody scrolls the page. Every page has this much room
 * at its end. Without it, a short page couldn't be scrolled, and its last lines would stay behind the mascot.
 */
const MASCOT_HEIGHT = 96;

/** The scroll view's props that the pages of notes and wishes share. */
export function usePageScroll() {
  return {
    ...underToolbar,
    onScroll: useMainListScroll(),
    scrollEventThrottle: 32,
    showsVerticalScrollIndicator: false,
    // Sheets that open from the page are inside this scroll view. Without this setting, the first tap on a button there
    // would only close the keyboard.
    keyboardShouldPersistTaps: 'handled',
    contentContainerStyle: {
      paddingTop: 8,
      ...usePageMargins(),
      paddingBottom: GLASS_SCROLL_BOTTOM + MASCOT_HEIGHT,
    },
  } satisfies ScrollViewProps;
}
