import type { ViewStyle } from 'react-native';

/**
 * For a screen that has faded away and stays mounted. Under `display: none` a phone gives everything the size zero:
 * a list would lose its place, and a sheet that the screen opens from there would be an empty window.
 */
export const outOfSight: ViewStyle = {};

/** For a screen that isn't shown yet, but is laid out already, so that it can be shown at once. */
export const inWaiting: ViewStyle = { opacity: 0, pointerEvents: 'none' };
