/*
 * Draws the checklist of first steps as a card with one pressable line per step. The parent passes
 * in which steps are done; from that the card finds the next one and gives each line one of three
 * looks. It stores nothing itself, and a press only reports the index of the step.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { FirstSteps } from './activityOnboarding';

/**
 * The position is the only link to the flags: partner, nuances, mood, spark. Moving a title means
 * moving its flag in FirstSteps, and the meaning of the index that the parent receives.
 */
const steps = [
  'Пригласи партнёра',
  'Заполни «Мои тонкости»',
  'Выбери настроение',
  'Открой подборку на сегодня',
];

/**
 * The spoken words go into each line's accessible label, so the state isn't told by colour and
 * marker alone.
 */
const looks = {
  done: { said: 'выполнено', color: '#B6C6AE', marker: { backgroundColor: '#BECEB9' } },
  next: { said: 'следующий шаг', color: C.ink, marker: { backgroundColor: '#D2A0B8' } },
  open: { said: 'не выполнено', color: C.muted, marker: { borderWidth: 1, borderColor: '#6B545C' } },
};

type Props = { done: FirstSteps; ready: boolean; onStep: (index: number) => void };

/** Shows a new pair its first four steps. Once all are done, the card disappears. */
export function ActivityOnboardingCard({ done, ready, onStep }: Props) {
  const { width, fontScale } = useWindowDimensions();
  // The first step not done, or -1 when none is left. With the flags true, false, true, false it
  // is 1: steps 0 and 2 look done, 1 is next and 3 is open.
  const next = done.indexOf(false);
  // Until the device's record has been read, finished steps can look undone. Waiting for it keeps
  // the card from flashing up for someone who has completed them.
  if (!ready || next < 0) return null;

  // Large text needs the whole width, so from a font scale of 1.5 on even a wide window has one
  // column.
  const twoColumns = width >= 700 && fontScale < 1.5;
  return (
    <Card style={styles.card}>
      <View style={styles.head}>
        <Txt role="heading" size={21} weight="serif">
          Первые шаги
        </Txt>
        <Txt size={13} color={C.muted}>
          4 простых действия, чтобы начать выводить ваши отношения на новый уровень
        </Txt>
      </View>
      <View style={styles.steps}>
        {steps.map((title, index) => {
          // Done is checked first, since steps can be finished out of order. Done lines lose their
          // chevron but can still be pressed.
          const state = done[index] ? 'done' : index === next ? 'next' : 'open';
          const { said, color, marker } = looks[state];
          return (
            <GlassPressable
              key={title}
              role="button"
              aria-label={`${title}, ${said}`}
              glassTone={state === 'next' ? 'control' : undefined}
              onPress={() => onStep(index)}
              style={[styles.step, { width: twoColumns ? '50%' : '100%' }]}
            >
              <View style={[styles.marker, marker]}>
                {state === 'done' ? (
                  <Icon name="check" size={15} color={C.paper} />
                ) : (
                  <Txt
                    size={12}
                    weight="bold"
                    allowFontScaling={false}
                    color={state === 'next' ? C.paper : C.muted}
                  >
                    {index + 1}
                  </Txt>
                )}
              </View>
              <Txt weight="medium" color={color} style={styles.title}>
                {title}
              </Txt>
              {state !== 'done' && <Icon name="chevron-right" size={17} color={color} />}
            </GlassPressable>
          );
        })}
      </View>
    </Card>
  );
}

/**
 * The steps wrap, so lines of 50% stand two to a row and lines of 100% one below the other. A
 * minimum height instead of a fixed one lets a line grow with its text.
 */
const styles = StyleSheet.create({
  card: { padding: 8, marginBottom: 10 },
  head: { gap: 2, padding: 10, paddingTop: 6 },
  steps: { flexDirection: 'row', flexWrap: 'wrap' },
  step: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 46,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: 14,
  },
  marker: { width: 26, height: 26, alignItems: 'center', justifyContent: 'center', borderRadius: 13 },
  title: { flex: 1 },
});
