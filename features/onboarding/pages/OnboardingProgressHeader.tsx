import { StyleSheet, View } from 'react-native';
import { keyboard } from '../../../platform/keyboard';
import { CircleButton } from '../../../ui/kit/CircleButton';
import { Row } from '../../../ui/kit/Row';
import { C } from '../../../ui/tokens';
import { ONBOARDING_TOTAL, onboardingProgressPercent } from '../steps';

type Props = { step: number; total?: number; onBack?: () => void };

export function OnboardingProgressHeader({ step, total = ONBOARDING_TOTAL, onBack }: Props) {
  const percent = onboardingProgressPercent(step, total);
  return (
    <Row style={styles.header}>
      {onBack && <BackButton onPress={onBack} />}
      <View
        role="progressbar"
        aria-label="Знакомство"
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        style={styles.track}
      >
        <View style={[styles.fill, { width: `${percent}%` }]} />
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
        keyboard.dismiss();
        onPress();
      }}
    />
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 44, gap: 16 },
  track: { flex: 1, height: 5, borderRadius: 3, backgroundColor: C.line, overflow: 'hidden' },
  fill: { height: '100%', borderRadius: 3, backgroundColor: C.sageDark },
});
