/*
 * Keeps the window's real measurements and replaces just their `fontScale`.
 */
import { useWindowDimensions } from 'react-native';
import { fontScale } from './fontScale';

export default () => ({ ...useWindowDimensions(), fontScale });
