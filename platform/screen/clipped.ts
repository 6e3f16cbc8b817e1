import type { ViewStyle } from 'react-native';

/** Cuts off what reaches beyond a view. */
export const clipped: ViewStyle = { overflow: 'hidden' };
