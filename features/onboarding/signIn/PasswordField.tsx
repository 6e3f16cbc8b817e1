import { type Ref, useState } from 'react';
import { StyleSheet, type TextInput, useWindowDimensions, View } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { ACTIVITY_WIDTH, C } from '@/ui/tokens';
import { newPasswordValid } from './credentials';

type Props = {
  ref?: Ref<TextInput>;
  label: string;
  placeholder: string;
  /** Tells the phone whether to offer a stored password, or to store a new one. */
  autoComplete: 'current-password' | 'new-password';
  enterKeyHint: 'go' | 'done';
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
  disabled: boolean;
};

/** The field for a password, with a button that makes it readable. */
export function PasswordField(props: Props) {
  const { ref, label, placeholder, autoComplete, value, onChange, onSubmit, disabled, ...rest } = props;
  const [shown, setShown] = useState(false);
  const hintFits = useHintFits(placeholder);
  // While a new password is too short, the rule for passwords stands below the field. The placeholder says this rule
  // too, but is gone after the first letter.
  const tooShort = autoComplete === 'new-password' && value !== '' && !newPasswordValid(value);
  return (
    <View style={styles.column}>
      <View>
        <GlassInput
          {...rest}
          ref={ref}
          aria-label={label}
          autoComplete={autoComplete}
          placeholder={hintFits ? placeholder : label}
          value={value}
          onChangeText={onChange}
          onSubmitEditing={onSubmit}
          readOnly={disabled}
          secureTextEntry={!shown}
          autoCapitalize="none"
          autoCorrect={false}
          spellCheck={false}
          style={fieldStyle}
        />
        <MotionPressable
          role="button"
          aria-label={shown ? 'Скрыть пароль' : 'Показать пароль'}
          disabled={disabled}
          onPress={() => setShown(!shown)}
          style={({ pressed }) => [styles.eye, pressed && styles.pressed]}
        >
          <Icon name={shown ? 'eye-off' : 'eye'} size={19} color={C.muted} />
        </MotionPressable>
      </View>
      {(tooShort || !hintFits) && (
        <Txt size={13} color={C.muted} style={styles.hint}>
          {placeholder.replace(`${label}, `, '')}
        </Txt>
      )}
    </View>
  );
}

/**
 * Whether the placeholder fits into the field, beside the button with the eye. With large letters a long one doesn't.
 * Then the field shows its label, and the rest of the placeholder stands below.
 */
function useHintFits(hint: string): boolean {
  const { width, fontScale } = useWindowDimensions();
  return hint.length * 7.5 * fontScale <= Math.min(width, ACTIVITY_WIDTH) - 118;
}

/** The padding leaves room for the button with the eye. */
const fieldStyle = { ...inputStyle, paddingRight: 54 };

const styles = StyleSheet.create({
  column: { gap: 8 },
  hint: { paddingHorizontal: 16 },
  eye: {
    position: 'absolute',
    right: 7,
    top: 0,
    bottom: 0,
    width: 44,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pressed: { opacity: 0.6 },
});
