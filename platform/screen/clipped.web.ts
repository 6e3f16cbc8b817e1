import type { ViewStyle } from 'react-native';

/** With `hidden`, a browser can still scroll to what is cut off, and does so to bring a field into view. */
export const clipped = { overflow: 'clip' } as unknown as ViewStyle;
