/*
 * Makes `getFontScale` of the shared `PixelRatio` object return the page's `fontScale`.
 */
import { PixelRatio } from 'react-native';
import { fontScale } from './fontScale';

export default Object.assign(PixelRatio, { getFontScale: () => fontScale });
