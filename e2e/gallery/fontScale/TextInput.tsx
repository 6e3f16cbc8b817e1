/*
 * Draws the native `TextInput`; `style` comes last so the scaled one wins.
 */
import { TextInput, type TextInputProps } from 'react-native';
import { scaledStyle } from './fontScale';

export default function ScaledTextInput(props: TextInputProps & { ref?: React.Ref<TextInput> }) {
  return <TextInput {...props} style={scaledStyle(props)} />;
}
