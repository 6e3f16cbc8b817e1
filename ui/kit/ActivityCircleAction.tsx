import { StyleSheet, View } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { glassEdge } from '@/ui/glass/glassTones';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { Txt } from './Txt';

type Props = {
  icon: IconName;
  label: string;
  onPress: () => void;
  size?: number;
  disabled?: boolean;
  selected?: boolean;
  showLabel?: boolean;
};

/** One of the large round buttons under a card. */
export function ActivityCircleAction({
  icon,
  label,
  onPress,
  size = 76,
  disabled = false,
  selected = false,
  showLabel = false,
}: Props) {
  return (
    <MotionPressable
      role="button"
      aria-label={label}
      aria-selected={selected || undefined}
      disabled={disabled}
      onPress={() => {
        haptic();
        onPress();
      }}
      style={({ pressed }) => [
        styles.column,
        { width: size, opacity: disabled ? 0.35 : pressed ? 0.6 : 1 },
        showLabel && styles.labelled,
      ]}
    >
      <View style={[styles.circle, { width: size, height: size, borderRadius: size / 2 }]}>
        <GlassLayer tone="control" interactive style={{ borderRadius: size / 2 }} />
        <Icon name={icon} size={Math.min(30, 0.4 * size)} color={selected ? C.orange : C.ink} />
      </View>
      {showLabel && (
        <Txt size={11} maxFontSizeMultiplier={GROWTH.panel} color={C.sageDark} style={styles.label}>
          {label}
        </Txt>
      )}
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  column: { alignItems: 'center' },
  labelled: { gap: 7 },
  circle: { ...glassEdge, overflow: 'hidden', alignItems: 'center', justifyContent: 'center' },
  label: { lineHeight: 16, textAlign: 'center' },
});
