import type { ViewStyle } from 'react-native';

/** Without this style, a browser scrolls or zooms the whole page, and selects the text that a mouse is dragged over. */
export const ownTouches = { touchAction: 'none', userSelect: 'none' } as object as ViewStyle;

export const grabbable = { ...ownTouches, cursor: 'grab' } as object as ViewStyle;
