import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { BackButton, OnboardingProgressHeader } from '@/features/onboarding/pages/OnboardingProgressHeader';
import { RegistrationFrame } from '@/features/onboarding/pages/RegistrationFrame';
import { ConnectionMark } from '@/ui/brand/ConnectionMark';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';

type HeaderProps = {
  onBack?: () => void;
  /** The page's place among the four, such as "3/4". */
  progress?: string;
};

type Props = HeaderProps & {
  title: string;
  subtitle?: string;
  children?: ReactNode;
  /** Shows the application's mark and name above the title. */
  brand?: boolean;
  footer?: ReactNode;
  /** Puts the content at the bottom. */
  bottom?: boolean;
  /** The place of the page's step in `onboardingOrder`. With one, the header is that of the questions. */
  onboardingStep?: number;
};

/** A page with a plain title, for use outside the sequence of questions. */
export function RegistrationPage(props: Props) {
  const { title, subtitle, children, onBack, progress, brand, footer, bottom, onboardingStep } = props;
  useBrowserBack(onBack !== undefined, () => onBack?.());
  const isStep = onboardingStep !== undefined;
  const plainGap = brand ? 36 : 28;
  return (
    <RegistrationFrame
      header={
        isStep ? (
          <OnboardingProgressHeader step={onboardingStep} onBack={onBack} />
        ) : (
          <PageHeader onBack={onBack} progress={progress} />
        )
      }
      minTop={isStep ? 16 : 18}
      topGap={isStep ? 30 : plainGap}
      scrollKey={title}
      footer={footer}
      bottom={bottom}
    >
      {brand && (
        <>
          <ConnectionMark size={76} />
          <Txt size={48} weight="serif" maxFontSizeMultiplier={GROWTH.panel}>
            Kerno
          </Txt>
        </>
      )}
      <Txt role="heading" size={brand ? 31 : 28} weight="serif" maxFontSizeMultiplier={GROWTH.panel}>
        {title}
      </Txt>
      {subtitle && (
        <Txt color={C.muted} style={styles.subtitle}>
          {subtitle}
        </Txt>
      )}
      {children}
    </RegistrationFrame>
  );
}

function PageHeader({ onBack, progress }: HeaderProps) {
  return (
    <View>
      <Row style={styles.header}>
        {onBack ? <BackButton onPress={onBack} /> : <ConnectionMark size={34} />}
        {progress && (
          <Txt size={11} color={C.muted}>
            {progress}
          </Txt>
        )}
      </Row>
      {progress && (
        <Row style={styles.segments}>
          {[1, 2, 3, 4].map((place) => (
            <View
              key={place}
              style={[styles.segment, place <= Number.parseInt(progress, 10) && styles.done]}
            />
          ))}
        </Row>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  header: { minHeight: 48, justifyContent: 'space-between' },
  segments: { gap: 6 },
  segment: { flex: 1, height: 2, backgroundColor: C.line },
  done: { backgroundColor: C.orange },
  subtitle: { marginTop: 8 },
});
