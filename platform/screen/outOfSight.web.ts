import type { ViewStyle } from 'react-native';

export const outOfSight: ViewStyle = { display: 'none' };

// Nobody sees it or gets there by a finger or the Tab key, but unlike with `display: none` it is laid out.
export const inWaiting = { visibility: 'hidden' } as ViewStyle;
