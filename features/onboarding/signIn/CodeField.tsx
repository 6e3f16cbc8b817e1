import type { Ref } from 'react';
import type { TextInput } from 'react-native';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';

type Props = {
  ref?: Ref<TextInput>;
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
  disabled: boolean;
};

/** The digits that were mailed. The phone may offer them by itself. */
export function CodeField({ ref, value, onChange, onSubmit, disabled }: Props) {
  return (
    <GlassInput
      ref={ref}
      aria-label="Код из письма"
      placeholder="Код из письма"
      value={value}
      onChangeText={onChange}
      onSubmitEditing={onSubmit}
      readOnly={disabled}
      inputMode="numeric"
      autoComplete="one-time-code"
      style={inputStyle}
    />
  );
}
