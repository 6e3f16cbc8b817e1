import type { TextStyle } from 'react-native';

/**
 * For one piece of a long text. Only a browser needs such pieces, since the whole text at once would take it too long.
 */
export const laidOutApart: TextStyle | undefined = undefined;
