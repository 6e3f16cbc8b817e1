import type { ViewStyle } from 'react-native';

/** For a view that follows fingers and the mouse by itself. A phone needs nothing for that. */
export const ownTouches: ViewStyle = {};

/** The same for something that can be dragged about. */
export const grabbable: ViewStyle = {};
