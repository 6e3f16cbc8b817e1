/*
 * Draws the onboarding progress bar with an optional back arrow beside it. The step is turned into
 * a percentage, which sets both the width of the fill and the value told to screen readers, so the
 * two can't disagree. The arrow can also be used alone.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { cubicBezier } from 'react-native-reanimated';
import { ONBOARDING_TOTAL, onboardingProgressPercent } from '@/features/onboarding/contract/steps';
import { keyboard } from '@/platform/input/keyboard';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Row } from '@/ui/kit/Row';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C } from '@/ui/tokens';

/**
 * Without `onBack` there is no arrow, and the track takes the whole row.
 */
type Props = { step: number; total?: number; onBack?: () => void };

export function OnboardingProgressHeader({ step, total = ONBOARDING_TOTAL, onBack }: Props) {
  const reduced = useReducedMotion();
  const percent = onboardingProgressPercent(step, total);
  return (
    <Row style={styles.header}>
      {onBack && <BackButton onPress={onBack} />}
      <View
        accessible
        role="progressbar"
        aria-label="Знакомство"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        style={styles.track}
      >
        <Animated.View style={[styles.fill, { width: `${percent}%` }, !reduced && growing]} />
      </View>
    </Row>
  );
}

export function BackButton({ onPress }: { onPress: () => void }) {
  return (
    <CircleButton
      icon="arrow-left"
      label="Назад"
      onPress={() => {
        // The keyboard closes first, before `onPress` can replace the page whose field holds the
        // focus.
        keyboard.dismiss();
        onPress();
      }}
    />
  );
}

/**
 * Animates the fill for 320 ms whenever its width changes, fast at first and slower towards the
 * end. With reduced motion this style is left out and the bar jumps to its new width.
 */
const growing = {
  transitionProperty: 'width',
  transitionDuration: 320,
  transitionTimingFunction: cubicBezier(1 / 3, 1, 2 / 3, 1),
} as const;

const styles = StyleSheet.create({
  header: { minHeight: 44, gap: 16 },
  track: { flex: 1, height: 5, borderRadius: 3, backgroundColor: C.line, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3, backgroundColor: C.sageDark },
});
