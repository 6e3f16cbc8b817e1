import type { ViewStyle } from 'react-native';

/** What is merely hidden a browser can still scroll to, and does so to bring a field into view. */
export const clipped = { overflow: 'clip' } as unknown as ViewStyle;
