import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { haptic } from '../../../platform/haptic';
import { GlassPressable } from '../../../ui/glass/GlassPressable';
import { glassEdge } from '../../../ui/glass/glassTones';
import { Txt } from '../../../ui/kit/Txt';
import { C, CONTROL } from '../../../ui/tokens';

type Props = {
  title: string;
  icon: ReactNode;
  onPress: () => void;
  disabled?: boolean;
  /** The way that most people take. */
  primary?: boolean;
};

/** One way to sign in. */
export function AuthProviderButton({ title, icon, onPress, disabled = false, primary = false }: Props) {
  return (
    <GlassPressable
      role="button"
      aria-label={title}
      aria-disabled={disabled}
      disabled={disabled}
      opaque={primary}
      glassTone="control"
      onPress={() => {
        haptic();
        onPress();
      }}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: primary ? '#FFFFFF' : C.cardRaised },
        { opacity: disabled ? 0.5 : pressed ? 0.94 : 1 },
      ]}
    >
      <View style={styles.icon}>{icon}</View>
      <Txt weight="semi" color={primary ? C.paper : C.ink} style={styles.title}>
        {title}
      </Txt>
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
    minHeight: CONTROL.height,
    paddingHorizontal: 20,
    paddingVertical: CONTROL.paddingVertical,
    borderRadius: CONTROL.radius,
  },
  icon: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  title: { flexShrink: 1, textAlign: 'center' },
});
