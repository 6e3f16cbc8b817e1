import type { TextStyle } from 'react-native';

/** A browser can slant any font, so this style doesn't have to name one. */
export const slanted = (_bold: boolean): TextStyle => ({ fontStyle: 'italic' });
