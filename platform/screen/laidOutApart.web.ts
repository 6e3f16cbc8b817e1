/*
 * As a block, each piece of text gets a layout of its own.
 */
import type { TextStyle } from 'react-native';

export const laidOutApart = { display: 'block' } as unknown as TextStyle | undefined;
