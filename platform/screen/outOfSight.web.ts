import type { ViewStyle } from 'react-native';

export const outOfSight: ViewStyle = { display: 'none' };

// Like `display: none` for the eye, the finger and the Tab key.
export const inWaiting = { visibility: 'hidden' } as ViewStyle;
