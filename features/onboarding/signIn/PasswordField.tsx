import { type Ref, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { Icon } from '../../../ui/icons/Icon';
import { GlassInput, inputStyle } from '../../../ui/kit/GlassInput';
import { MotionPressable } from '../../../ui/motion/MotionPressable';
import { C } from '../../../ui/tokens';

type Props = {
  ref?: Ref<TextInput>;
  label: string;
  placeholder: string;
  /** Which password of the person's the phone may offer, or keep. */
  autoComplete: 'current-password' | 'new-password';
  enterKeyHint: 'go' | 'done';
  value: string;
  onChange: (text: string) => void;
  onSubmit: () => void;
  disabled: boolean;
};

/** A password, which the person may look at. */
export function PasswordField({ ref, label, value, onChange, onSubmit, disabled, ...rest }: Props) {
  const [shown, setShown] = useState(false);
  return (
    <View>
      <GlassInput
        {...rest}
        ref={ref}
        aria-label={label}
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
  );
}

/** The eye stands in it. */
const fieldStyle = { ...inputStyle, paddingRight: 58 };

const styles = StyleSheet.create({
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
