import { StyleSheet, View } from 'react-native';
import { SwitchMark } from '@/ui/kit/GlassSwitch';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  detail?: string;
  /** What a screen reader calls the switch, where the title alone doesn't say enough. */
  label?: string;
  value: boolean;
  disabled?: boolean;
  onChange: (value: boolean) => void;
  /** Draws a line between this row and the one above it. */
  ruled?: boolean;
};

/** One setting on a card. A press anywhere on the row switches it. */
export function SwitchRow({ title, detail, label = title, value, disabled, onChange, ruled }: Props) {
  return (
    <MotionPressable
      role="switch"
      aria-label={label}
      aria-checked={value}
      disabled={disabled}
      animatePress={false}
      onPress={() => onChange(!value)}
      style={[styles.row, ruled && styles.ruled]}
    >
      <View style={styles.texts}>
        <Txt size={15} weight="medium" color={disabled ? C.muted : C.ink}>
          {title}
        </Txt>
        {detail && (
          <Txt size={12} color={C.muted}>
            {detail}
          </Txt>
        )}
      </View>
      <SwitchMark value={value} disabled={disabled} />
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 60,
    marginHorizontal: 16,
    paddingVertical: 8,
  },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: C.line },
  texts: { flex: 1, paddingVertical: 4 },
});
