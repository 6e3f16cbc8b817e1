/*
 * Renders the email input of the sign-in pages, whose text is kept by the parent. The "next" key
 * submits without taking the focus away, so the keyboard stays open while `onNext` moves on to
 * another field or sends a request.
 */
import type { Ref } from 'react';
import type { TextInput } from 'react-native';
import { exampleAddress } from '@/features/onboarding/contract/smallTexts';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';

type Props = {
  ref?: Ref<TextInput>;
  value: string;
  onChange: (text: string) => void;
  /** Called when the person presses the key "next" on the keyboard. */
  onNext: () => void;
  /**
   * Makes the field read-only, so the address stays visible while a request runs.
   */
  disabled: boolean;
};

export function AddressField({ ref, value, onChange, onNext, disabled }: Props) {
  return (
    <GlassInput
      ref={ref}
      aria-label="Email"
      placeholder={exampleAddress}
      value={value}
      onChangeText={onChange}
      readOnly={disabled}
      autoCapitalize="none"
      autoCorrect={false}
      spellCheck={false}
      inputMode="email"
      autoComplete="email"
      enterKeyHint="next"
      submitBehavior="submit"
      onSubmitEditing={onNext}
      style={inputStyle}
    />
  );
}
