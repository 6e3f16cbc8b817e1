import type { TextStyle } from 'react-native';

/**
 * The style of text in italics. Android slants a font only if it belongs to a family that is built into the package
 * (`expo-font` in `app.json`). In place of any other it shows its own font.
 */
export const slanted = (bold: boolean): TextStyle => ({
  fontFamily: 'Manrope',
  fontWeight: bold ? '700' : '400',
  fontStyle: 'italic',
});
