import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type Props = {
  /** Stands before the title, which is bold then. */
  question?: string;
  title: string;
  onPress: () => void;
  disabled: boolean;
  style?: StyleProp<ViewStyle>;
};

export function TextLink({ question, title, onPress, disabled, style }: Props) {
  return (
    <MotionPressable
      role="button"
      aria-label={question ? `${question} ${title}` : title}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, (disabled || pressed) && styles.dimmed, style]}
    >
      {question ? (
        <Txt size={13} color={C.muted}>
          {question}{' '}
          <Txt size={13} weight="semi">
            {title}
          </Txt>
        </Txt>
      ) : (
        <Txt size={13} color={C.muted}>
          {title}
        </Txt>
      )}
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  link: { minHeight: 44, justifyContent: 'center' },
  dimmed: { opacity: 0.65 },
});
