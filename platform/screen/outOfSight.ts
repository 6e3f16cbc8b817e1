import type { ViewStyle } from 'react-native';

/**
 * For a screen that has faded away and stays mounted. A phone doesn't get `display: none`, which would give everything
 * on the screen the size zero: a list would lose its place, and a sheet that belongs to the screen would open as an
 * empty window.
 */
export const outOfSight: ViewStyle = {};

/** For a screen that isn't shown yet, but is laid out already, so that it can be shown at once. */
export const inWaiting: ViewStyle = { opacity: 0, pointerEvents: 'none' };
