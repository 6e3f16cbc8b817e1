import type { TextStyle } from 'react-native';

/** In a browser a padding scrolls along, and lines reach the rim of the field. A border stays. */
export const fieldPadding = (height: number): TextStyle => ({
  paddingVertical: 0,
  borderTopWidth: height,
  borderBottomWidth: height,
  borderTopColor: 'transparent',
  borderBottomColor: 'transparent',
});
