import type { TextStyle } from 'react-native';

/**
 * For centred texts whose last line should not be a single word. A browser knows the style, the phone
 * `textBreakStrategy="balanced"`.
 */
export const centredText = { textAlign: 'center', textWrap: 'balance' } as TextStyle;
