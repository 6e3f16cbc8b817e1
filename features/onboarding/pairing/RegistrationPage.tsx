import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { BackButton } from '@/features/onboarding/pages/OnboardingProgressHeader';
import { RegistrationFrame } from '@/features/onboarding/pages/RegistrationFrame';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';

type Props = {
  title: string;
  subtitle?: string;
  children?: ReactNode;
  onBack: () => void;
  footer?: ReactNode;
};

/** A page with a plain title, for use outside the sequence of questions. */
export function RegistrationPage({ title, subtitle, children, onBack, footer }: Props) {
  useBrowserBack(true, onBack);
  return (
    <RegistrationFrame
      header={
        <Row style={styles.header}>
          <BackButton onPress={onBack} />
        </Row>
      }
      minTop={18}
      scrollKey={title}
      footer={footer}
    >
      <Txt role="heading" size={28} weight="serif" maxFontSizeMultiplier={GROWTH.panel}>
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

const styles = StyleSheet.create({ header: { minHeight: 48 }, subtitle: { marginTop: 8 } });
