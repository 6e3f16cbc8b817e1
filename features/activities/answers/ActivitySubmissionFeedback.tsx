import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { SubmissionPhase } from '@/host/state/submissionPhase';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  phase: SubmissionPhase | undefined;
  answer: string;
  /** With it, a chosen person shows by name and an option in its wording. */
  card?: MaterialCard;
  onRetry: () => void;
};

/** How far an answer has come. */
export function ActivitySubmissionFeedback({ phase, answer, card, onRetry }: Props) {
  return (
    <View aria-live="polite" style={styles.feedback}>
      {phase === 'error' ? (
        <>
          <ScrollView nestedScrollEnabled style={styles.answer}>
            <ActivityAnswer value={answer} card={card} />
          </ScrollView>
          <Txt size={12} color={C.muted}>
            Не удалось сохранить ответ. Он остался здесь.
          </Txt>
          <Button title="Повторить" variant="secondary" onPress={onRetry} />
        </>
      ) : (
        <View style={styles.line}>
          {phase === 'saving' ? (
            <ActivityIndicator size="small" color={C.muted} />
          ) : (
            <Icon name="check" size={18} color={C.success} />
          )}
          <Txt color={C.muted}>{phase === 'saving' ? 'Сохраняем ответ…' : 'Ответ сохранён'}</Txt>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  feedback: { minHeight: 48, justifyContent: 'center', gap: 8 },
  answer: { maxHeight: 100, flexGrow: 0 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 8 },
});
