import { StyleSheet } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, CONTROL, GROWTH } from '@/ui/tokens';

type Props = { title: string; icon?: IconName; selected?: boolean; disabled?: boolean; onPress: () => void };

export function OnboardingChoice({ title, icon, selected = false, disabled = false, onPress }: Props) {
  return (
    <MotionPressable
      role="radio"
      aria-label={title}
      aria-checked={selected}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={() => {
        haptic();
        onPress();
      }}
      style={({ pressed }) => [
        styles.row,
        selected && styles.selected,
        { opacity: disabled ? 0.5 : pressed ? 0.8 : 1 },
      ]}
    >
      {icon && <Icon name={icon} size={19} color={selected ? C.ink : C.sageDark} />}
      <Txt size={15} weight="medium" maxFontSizeMultiplier={GROWTH.heading} style={styles.title}>
        {title}
      </Txt>
      <Icon name={selected ? 'check-circle' : 'circle'} size={19} color={selected ? C.orange : C.muted} />
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: CONTROL.height,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: CONTROL.radius,
    backgroundColor: C.card,
  },
  selected: { borderColor: '#B65F61', backgroundColor: C.orangeLight },
  // A long word breaks, so that it doesn't push the circle at the end out of the row.
  title: { flex: 1, minWidth: 0 },
});
