import type { TextStyle } from 'react-native';

/**
 * Keeps the text away from the upper and the lower edge of a field. In a browser this takes transparent borders, since
 * padding would scroll away along with the text.
 */
export const fieldPadding = (height: number): TextStyle => ({
  paddingVertical: 0,
  borderTopWidth: height,
  borderBottomWidth: height,
  borderTopColor: 'transparent',
  borderBottomColor: 'transparent',
});
