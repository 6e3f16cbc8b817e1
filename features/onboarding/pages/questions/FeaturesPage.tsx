/*
 * Draws three coloured cards from a fixed list, each with an icon, a title and a text, inside the
 * frame that the questions share. Nothing is asked or stored here, so the button can be pressed at
 * once. Pressing it ends the questions through `completeQuestions` instead of moving to a next
 * step.
 */
import { StyleSheet, View } from 'react-native';
import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { onboardingProgress } from '@/features/onboarding/contract/steps';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';

/**
 * The cards appear in this order. `icon` is also the key of its card, so two entries must not
 * share one. `as const` keeps the icon names as exact literals instead of plain strings.
 */
const promises = [
  {
    icon: 'message-circle',
    background: '#70333F',
    accent: '#FFD0C9',
    title: 'Станете лучше понимать друг друга.',
    text: 'Сегодня хочется эмоций и приключений, побыть в одиночестве или просто полежать рядом? Делитесь настроением – «Kerno» предложит идеи, которые подойдут вам двоим.',
  },
  {
    icon: 'zap',
    background: '#513A61',
    accent: '#EDD2FF',
    title: 'Узнаете друг друга с новой стороны.',
    text: 'Вопросы и игры помогут узнать, о чём мечтает ваш человек, что его заводит и чего вы ещё не пробовали вместе.',
  },
  {
    icon: 'heart',
    background: '#2E5369',
    accent: '#CDEFFF',
    title: 'У вас будет больше поводов сказать «давай».',
    text: 'Делитесь желаниями и находите идеи для свиданий, чтобы чаще флиртовать, смеяться и устраивать незабываемые вечера.',
  },
] as const;

/** The last page of the questions. It needs no answer: it says what Kerno does for the two. */
export function FeaturesPage({ step, back, completeQuestions, problem }: OnboardingQuestionsProps) {
  // `step` only sets the progress shown. A `problem` is drawn below the cards, so it appears after
  // the last of them.
  return (
    <OnboardingPage
      question="Как изменятся отношения между вами?"
      step={onboardingProgress(step)}
      onBack={back}
      footer={<OnboardingButton title="Дальше" onPress={completeQuestions} />}
    >
      <View style={styles.promises}>
        {promises.map(({ icon, background, accent, title, text }) => (
          <View key={icon} style={[styles.promise, { backgroundColor: background }]}>
            <Icon name={icon} size={25} color={accent} />
            <Txt size={23} weight="serif" style={styles.title}>
              {title}
            </Txt>
            <Txt size={13}>{text}</Txt>
          </View>
        ))}
      </View>
      {problem}
    </OnboardingPage>
  );
}

/**
 * The title's line height of 30 leaves room around letters of size 23 when a title wraps.
 */
const styles = StyleSheet.create({
  promises: { marginTop: 26, gap: 12 },
  promise: { padding: 20, borderRadius: 24 },
  title: { marginTop: 12, marginBottom: 8, lineHeight: 30 },
});
