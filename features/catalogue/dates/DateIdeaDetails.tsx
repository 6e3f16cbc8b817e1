/*
 * Lays out a single date idea: gallery, heading, duration and category, description, numbered
 * steps and two buttons. It keeps no state and changes no data. Choosing and planning are handed
 * to the parent through the two callbacks, which get no argument because the parent already knows
 * the idea.
 */
import { StyleSheet, View } from 'react-native';
import type { DateIdea } from '@/domain/activities/texts/builtInDates';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { ActivityMeta } from '@/ui/kit/ActivityMeta';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DateGallery } from './DateGallery';

type Props = { idea: DateIdea; onChoose: () => void; onPlan: () => void };

/**
 * The idea's id is the gallery's key, so another idea starts again at its first photo. Without
 * photos, or with an empty list, the gallery gets the single cover picture and shows it without
 * strip or dots. The texts of the steps are keys too, so they must differ within an idea.
 */
export function DateIdeaDetails({ idea, onChoose, onPlan }: Props) {
  const { id, title, photos, imageKey, duration, category, description, steps } = idea;
  useArticleLayout();
  return (
    <View style={styles.page}>
      <DateGallery key={id} images={photos?.length ? photos : [imageKey]} title={title} />
      <View style={styles.head}>
        <Txt role="heading" size={27} weight="serif" style={styles.title}>
          {title}
        </Txt>
        <ActivityMeta minutes={duration} format={category} />
      </View>
      <Txt size={13} color={C.muted}>
        {description}
      </Txt>
      {steps.map((step, index) => (
        <View key={step} style={styles.step}>
          <Txt size={14} weight="semi" color={C.orange} style={styles.number}>
            {index + 1}
          </Txt>
          <Txt size={13} style={styles.stepText}>
            {step}
          </Txt>
        </View>
      ))}
      <ActivityActions>
        <Button title="Выбрать" onPress={onChoose} />
      </ActivityActions>
      <ActivityActions>
        <Button title="Запланировать" variant="secondary" onPress={onPlan} />
      </ActivityActions>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  head: { gap: 6, marginTop: 4 },
  title: { lineHeight: 34 },
  step: { flexDirection: 'row', alignItems: 'baseline', gap: 10 },
  number: { minWidth: 14 },
  stepText: { flex: 1 },
});
