import { StyleSheet, View } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { glassEdge, toneOf } from '@/ui/glass/glassTones';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { HEADER_CONTROL_SIZE, HEADER_ICON_SIZE } from './headerControls';

type Props = {
  icon: IconName;
  onPress: () => void;
  /** The diameter that shows. What a finger can hit is never smaller than a header control. */
  size?: number;
  touchSize?: number;
  iconSize?: number;
  background?: string;
  color?: string;
  label?: string;
  /** For a button that lies on something else that can be pressed, such as a card: only the button takes the press. */
  stopPropagation?: boolean;
  disabled?: boolean;
  selected?: boolean;
};

/** A round button with an icon. Give it a label, or a screen reader says the name of the icon. */
export function CircleButton({
  icon,
  onPress,
  size = HEADER_CONTROL_SIZE,
  touchSize = size,
  iconSize = HEADER_ICON_SIZE,
  background = C.card,
  color = C.ink,
  label = icon,
  stopPropagation = false,
  disabled = false,
  selected,
}: Props) {
  const touched = Math.max(HEADER_CONTROL_SIZE, size, touchSize);
  const accent = !disabled && toneOf(background) === 'accent';
  return (
    <MotionPressable
      role="button"
      aria-label={label}
      aria-selected={selected}
      disabled={disabled}
      onPress={(event) => {
        if (stopPropagation) event.stopPropagation();
        haptic();
        onPress();
      }}
      style={({ pressed }) => [
        styles.circle,
        { width: touched, height: touched, borderRadius: touched / 2 },
        { opacity: disabled ? 0.3 : pressed ? 0.94 : 1 },
      ]}
    >
      <View style={[styles.circle, { width: size, height: size, borderRadius: size / 2 }]}>
        <GlassLayer
          tone={accent ? 'accent' : 'control'}
          color={background}
          interactive={!disabled}
          style={{ borderRadius: size / 2 }}
        />
        <Icon name={icon} size={iconSize} color={color} />
      </View>
    </MotionPressable>
  );
}

const styles = StyleSheet.create({
  circle: { ...glassEdge, flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
});
