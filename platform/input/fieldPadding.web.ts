import type { TextStyle } from 'react-native';

/** In a browser, padding scrolls along with the text, which then reaches the field's edge. A border stays in place. */
export const fieldPadding = (height: number): TextStyle => ({
  paddingVertical: 0,
  borderTopWidth: height,
  borderBottomWidth: height,
  borderTopColor: 'transparent',
  borderBottomColor: 'transparent',
});
