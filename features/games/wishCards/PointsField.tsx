import type { TextInputProps } from 'react-native';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';

/** A field for a number of up to four digits. `typedPoints` turns its text into a number. */
export function PointsField(props: TextInputProps) {
  return (
    <GlassInput keyboardType="number-pad" returnKeyType="done" maxLength={4} style={inputStyle} {...props} />
  );
}
