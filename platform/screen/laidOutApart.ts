import type { TextStyle } from 'react-native';

/** For a piece of a long text. Only a browser needs pieces. */
export const laidOutApart: TextStyle | undefined = undefined;
