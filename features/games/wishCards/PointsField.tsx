import type { TextInputProps } from 'react-native';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';

/** For up to four digits. `typedPoints` reads it. */
export function PointsField(props: TextInputProps) {
  return (
    <GlassInput keyboardType="number-pad" returnKeyType="done" maxLength={4} style={inputStyle} {...props} />
  );
}
