import type { TextStyle } from 'react-native';

/**
 * Leaning letters. Android slants a face only when it belongs to a family of the package (`expo-font` in `app.json`), and
 * takes its own typeface in place of any other.
 */
export const slanted = (bold: boolean): TextStyle => ({
  fontFamily: 'Manrope',
  fontWeight: bold ? '700' : '400',
  fontStyle: 'italic',
});
