import type { TextStyle } from 'react-native';

/**
 * The style for one piece of a long text. Only a browser needs such pieces, since it would take too long to lay out the
 * whole text at once.
 */
export const laidOutApart: TextStyle | undefined = undefined;
