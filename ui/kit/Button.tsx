import { type ReactNode, useContext } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { type GlassTone, glassAppearance, glassEdge } from '@/ui/glass/glassTones';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { SheetMenuContext } from '@/ui/menuContexts';
import { C, CONTROL, GROWTH } from '@/ui/tokens';
import { SheetActionButton } from './SheetActionButton';
import { Txt } from './Txt';

type Variant = 'primary' | 'secondary' | 'ghost';

type Props = {
  /** The words on the button. While its action runs, the screen disables it and says here what it waits for. */
  title: string;
  onPress: () => void;
  variant?: Variant;
  icon?: IconName;
  style?: StyleProp<ViewStyle>;
  disabled?: boolean;
  opaque?: boolean;
  /** Stays a button in the menu of a bottom sheet, where others become rows. */
  prominent?: boolean;
  compact?: boolean;
  trailing?: ReactNode;
};

const looks: Record<Variant, { fill: string; tone?: GlassTone; color: string }> = {
  primary: { fill: C.action, tone: 'accent', color: C.white },
  secondary: { fill: C.cardRaised, tone: 'control', color: C.ink },
  ghost: { fill: 'transparent', color: C.ink },
};

/** A title with more letters than this is written smaller, so that it still fits on one line beside the icon. */
const LONG = 30;

export function Button(props: Props) {
  const { title, onPress, variant = 'primary', icon, style, disabled, opaque, prominent, compact } = props;
  const inMenu = useContext(SheetMenuContext);
  const press = () => {
    haptic();
    onPress();
  };
  if (inMenu && !prominent) {
    // A row without an icon is centred: it has nothing to line up with the icons of other rows.
    const row = { title, icon, disabled, style, centred: !icon };
    return <SheetActionButton {...row} onPress={press} />;
  }

  const { fill, tone, color } = looks[variant];
  const contentColor = disabled ? C.muted : color;
  const lowest = compact ? 44 : CONTROL.height;
  const { minHeight } = StyleSheet.flatten(style) ?? {};
  return (
    <GlassPressable
      role="button"
      aria-label={title}
      disabled={disabled}
      opaque={opaque}
      glassTone={tone && disabled ? 'control' : tone}
      onPress={press}
      style={({ pressed }) => [
        styles.button,
        compact && styles.compact,
        { backgroundColor: fill, opacity: disabled ? 0.5 : pressed && !opaque ? 0.94 : 1 },
        style,
        { minHeight: typeof minHeight === 'number' ? Math.max(lowest, minHeight) : lowest },
      ]}
    >
      <Txt
        size={title.length > LONG ? 14 : 16}
        weight="semi"
        color={contentColor}
        maxFontSizeMultiplier={GROWTH.heading}
        style={[styles.title, glassAppearance.controlText, prominent && styles.prominentTitle]}
      >
        {title}
      </Txt>
      {icon && <Icon name={icon} size={18} color={contentColor} />}
      {props.trailing && <View style={styles.trailing}>{props.trailing}</View>}
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  button: {
    ...glassEdge,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 20,
    paddingVertical: CONTROL.paddingVertical,
    borderRadius: CONTROL.radius,
  },
  compact: { paddingVertical: 0 },
  title: { flexShrink: 1, textAlign: 'center' },
  prominentTitle: { lineHeight: 22 },
  trailing: { zIndex: 1, pointerEvents: 'none' },
});
