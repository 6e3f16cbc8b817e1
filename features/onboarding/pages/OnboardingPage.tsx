import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { ONBOARDING_TOTAL } from '@/features/onboarding/contract/steps';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { ACTIVITY_WIDTH, C, GROWTH } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { CurrentHeartMascot } from './HeartMascot';
import { OnboardingProgressHeader } from './OnboardingProgressHeader';
import { RegistrationFrame } from './RegistrationFrame';

type Props = {
  question: string;
  subtitle?: string;
  /** The place of the page's step in `onboardingOrder`, from 0. */
  step: number;
  total?: number;
  onBack: () => void;
  children?: ReactNode;
  footer?: ReactNode;
  /** The question stays in its place while the content scrolls. */
  fixedQuestion?: boolean;
};

/** A page on which the heart, Kerno's mascot, asks a question in a speech bubble. */
export function OnboardingPage(props: Props) {
  const {
    question,
    subtitle,
    step,
    total = ONBOARDING_TOTAL,
    onBack,
    children,
    footer,
    fixedQuestion,
  } = props;
  useBrowserBack(true, onBack);
  const asked = <Question question={question} subtitle={subtitle} />;
  return (
    <RegistrationFrame
      header={<OnboardingProgressHeader step={step} total={total} onBack={onBack} />}
      pinned={fixedQuestion && asked}
      footer={footer}
      scrollKey={step}
      topGap={fixedQuestion ? 8 : 30}
    >
      {!fixedQuestion && asked}
      {children}
    </RegistrationFrame>
  );
}

const LETTERS = 19;

/** Whether a word of the question is too long for the bubble beside the mascot. */
function isCramped(question: string, width: number, fontScale: number): boolean {
  const longest = Math.max(...question.split(' ').map((word) => word.length));
  return longest * 0.58 * LETTERS * fontScale > Math.min(width, ACTIVITY_WIDTH) - 172;
}

function Question({ question, subtitle }: Pick<Props, 'question' | 'subtitle'>) {
  const { width, fontScale } = useWindowDimensions();
  const large = fontScale > 1.3 || isCramped(question, width, fontScale);
  return (
    <View>
      <Row style={large ? styles.stacked : styles.beside}>
        <CurrentHeartMascot size={76} />
        <View style={[styles.bubble, !large && styles.rest]}>
          <View style={[styles.tail, large ? styles.tailUp : styles.tailLeft]} />
          <Txt role="heading" size={LETTERS} weight="medium" maxFontSizeMultiplier={GROWTH.heading}>
            {question}
          </Txt>
        </View>
      </Row>
      {subtitle && (
        <Txt size={13} color={C.muted} style={styles.subtitle}>
          {subtitle}
        </Txt>
      )}
    </View>
  );
}

const TAIL = 12;

const styles = StyleSheet.create({
  beside: { gap: 14 },
  stacked: { flexDirection: 'column', alignItems: 'flex-start', gap: 10 },
  bubble: {
    maxWidth: '100%',
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: 20,
    backgroundColor: C.card,
  },
  rest: { flex: 1 },
  // The tail of the speech bubble: the corner of a turned square, which points to the mascot.
  tail: {
    position: 'absolute',
    width: TAIL,
    height: TAIL,
    borderColor: C.line,
    backgroundColor: C.card,
    transform: [{ rotate: '45deg' }],
  },
  tailLeft: { left: -TAIL / 2 - 1, top: '50%', borderLeftWidth: 1, borderBottomWidth: 1 },
  tailUp: { top: -TAIL / 2 - 1, left: 34, borderLeftWidth: 1, borderTopWidth: 1 },
  subtitle: { marginTop: 12 },
});
