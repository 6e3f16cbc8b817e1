/*
 * Draws a button with an icon and a title for one way to sign in. The same props go to one of two
 * pressables: a plain white one if `primary` is set, otherwise one made of glass. Both therefore
 * share their layout, vibration and accessible name.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { haptic } from '@/platform/input/haptic';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { glassEdge } from '@/ui/glass/glassTones';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable, type MotionPressableProps } from '@/ui/motion/MotionPressable';
import { C, CONTROL } from '@/ui/tokens';

type Props = {
  title: string;
  icon: ReactNode;
  onPress: () => void;
  disabled?: boolean;
  /** Makes the button white, for the way to sign in that most people take. */
  primary?: boolean;
};

export function AuthProviderButton({ title, icon, onPress, disabled = false, primary = false }: Props) {
  const pressable: MotionPressableProps = {
    role: 'button',
    'aria-label': title,
    disabled,
    // The vibration comes first, so the person feels the press before the work of `onPress`
    // begins.
    onPress() {
      haptic();
      onPress();
    },
    // `disabled` is checked before `pressed`, so a disabled button stays at 0.5 even under a
    // finger.
    style: ({ pressed }) => [
      styles.button,
      primary ? styles.primary : styles.secondary,
      { opacity: disabled ? 0.5 : pressed ? 0.94 : 1 },
    ],
    children: (
      <>
        <View style={styles.icon}>{icon}</View>
        <Txt weight="semi" color={primary ? C.paper : C.ink} style={styles.title}>
          {title}
        </Txt>
      </>
    ),
  };
  // The primary button is white. It isn't made of glass, since white would look grey on it.
  return primary ? <MotionPressable {...pressable} /> : <GlassPressable {...pressable} glassTone="control" />;
}

/**
 * The edge is spread first, so the button's own values win where both set the same property. The
 * icon ignores touches, which leaves them to the button around it.
 */
const styles = StyleSheet.create({
  button: {
    ...glassEdge,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    minHeight: CONTROL.height,
    paddingHorizontal: 20,
    paddingVertical: CONTROL.paddingVertical,
    borderRadius: CONTROL.radius,
  },
  primary: { backgroundColor: '#FFFFFF' },
  secondary: { backgroundColor: C.cardRaised },
  icon: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  title: { flexShrink: 1, textAlign: 'center' },
});
