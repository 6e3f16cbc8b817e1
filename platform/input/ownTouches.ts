import type { ViewStyle } from 'react-native';

/**
 * For a view that follows fingers and the mouse by itself. This style keeps a browser from scrolling the page or
 * selecting text meanwhile. A phone needs none.
 */
export const ownTouches: ViewStyle = {};

/** The same for something that can be dragged about: in a browser, the mouse pointer over it is a hand. */
export const grabbable: ViewStyle = {};
