/*
 * Draws the native `Text`; `style` comes last so the scaled one wins.
 */
import { Text, type TextProps } from 'react-native';
import { scaledStyle } from './fontScale';

export default function ScaledText(props: TextProps & { ref?: React.Ref<Text> }) {
  return <Text {...props} style={scaledStyle(props)} />;
}
