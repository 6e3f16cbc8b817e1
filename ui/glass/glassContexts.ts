import { createContext, type RefObject, useContext } from 'react';
import type { View } from 'react-native';

/** The content that floating glass shows blurred: the ref of a `GlassContent`, provided by whoever renders that. */
export const GlassTarget = createContext<RefObject<View | null> | null>(null);

/** The height of the safe area at the top of the screen, where the phone shows its clock or has its camera. */
export const ScreenTopInset = createContext(0);

export function useScreenTop(): number {
  return useContext(ScreenTopInset);
}

/** Where the tab pages begin, below the safe area: under the floating header. */
export const SCREEN_TOP = 78;

/** The space that scrolling tab pages leave for the floating navigation bar. */
export const GLASS_SCROLL_BOTTOM = 112;
