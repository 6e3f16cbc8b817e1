import type { TextStyle } from 'react-native';

/** Keeps this height free above and below the lines of a field, also while they scroll. */
export const fieldPadding = (height: number): TextStyle => ({ paddingVertical: height });
