import type { ViewStyle } from 'react-native';

export const outOfSight: ViewStyle = { display: 'none' };

// For a screen that isn't shown yet. It can't be seen, touched or reached by the Tab key, but unlike with `display:
// none` it is laid out.
export const inWaiting = { visibility: 'hidden' } as ViewStyle;
