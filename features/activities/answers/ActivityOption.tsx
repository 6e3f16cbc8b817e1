import { StyleSheet, useWindowDimensions } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { optionLines } from './optionLines';

type Props = {
  /** The authored text, such as «готов(а)». This component puts it into the right form for the reader. */
  label: string;
  onPress: () => void;
  selected?: boolean;
  disabled?: boolean;
  role?: 'radio' | 'checkbox' | 'button';
  /** Takes a whole row, in place of half of one. */
  wide?: boolean;
  /** Stands in a single row with all the other options. */
  inline?: boolean;
};

/** One answer to choose. It grows with its label: nobody can choose what they can't read to the end. */
export function ActivityOption({
  label,
  onPress,
  selected = false,
  disabled = false,
  role = 'radio',
  wide = false,
  inline = false,
}: Props) {
  const worded = useGenderText(undefined, 'answer')(label);
  // In larger letters a long word doesn't fit into half a row.
  const { fontScale } = useWindowDimensions();
  const wholeRow = wide || fontScale > 1.3;
  const mostGrowth = inline ? GROWTH.bar : GROWTH.heading;
  const growth = Math.min(Math.max(1, fontScale), mostGrowth);
  return (
    <MotionPressable
      role={role}
      aria-label={worded}
      aria-checked={role === 'button' ? undefined : selected}
      disabled={disabled}
      hitSlop={2}
      onPress={() => onPress()}
      style={[
        styles.chip,
        inline ? styles.inline : wholeRow ? styles.wide : styles.half,
        selected && styles.selected,
        disabled && styles.disabled,
      ]}
    >
      <Txt size={13} maxFontSizeMultiplier={mostGrowth} style={styles.label}>
        {wholeRow && !wide ? worded : optionLines(worded, wide, growth)}
      </Txt>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  chip: {
    minHeight: 40,
    justifyContent: 'center',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: C.line,
    backgroundColor: C.card,
  },
  half: { width: '48%' },
  wide: { width: '100%' },
  inline: { flex: 1, minWidth: 0 },
  selected: { borderColor: C.action, backgroundColor: C.orangeLight },
  disabled: { opacity: 0.5 },
  label: { lineHeight: 16, textAlign: 'center' },
});
