import type { ViewStyle } from 'react-native';

/** Cuts off what reaches beyond a view. A browser needs another value for this: see `clipped.web.ts`. */
export const clipped: ViewStyle = { overflow: 'hidden' };
