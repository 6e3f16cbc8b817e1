import type { TextStyle } from 'react-native';

/** A browser slants any face. */
export const slanted = (_bold: boolean): TextStyle => ({ fontStyle: 'italic' });
