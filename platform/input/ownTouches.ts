import type { ViewStyle } from 'react-native';

/** For a view that follows fingers and the mouse by itself. A phone needs nothing for that. */
export const ownTouches: ViewStyle = {};

/** The same for a thing that is moved about. */
export const grabbable: ViewStyle = {};
