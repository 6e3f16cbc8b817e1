/*
 * Shows what became of one submitted answer: a spinner while it is saved, a check mark once it is,
 * or the answer itself with the reason for a refusal. The parent decides the phase, while the sync
 * queue only supplies the refused item and its error. Retrying is left to the parent, but giving
 * up an answer also removes its item from the queue.
 */
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { isPermanent } from '@/cloud/outbox/outboxItems';
import type { MaterialCard } from '@/domain/catalogue/types';
import { answers } from '@/host/state/submissionPhase';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import type { SubmissionTarget } from '@/store/sessions/arrivedAnswer';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import type { Fate } from '@/ui/sync/fate';
import { canBeRepeated, refusalReason } from '@/ui/sync/refusal';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';

type Props = {
  /**
   * Anything but "refused" and "saving", undefined included, shows as saved.
   */
  phase: Fate | undefined;
  target: SubmissionTarget;
  /** The card that was answered. Without it, an answer shows as it is stored: "me", for instance, and not the name. */
  card?: MaterialCard;
  onRetry: () => void;
  /** Called when the person gives up this answer, so that they can give another. */
  onForget: (target: SubmissionTarget) => void;
};

/** Shows whether an answer is being saved, is saved or was refused. */
export function ActivitySubmissionFeedback({ phase, target, card, onRetry, onForget }: Props) {
  const { items, discard } = useSync();
  // Only an item with a permanent error that belongs to this very answer counts. It can be missing
  // even in the refused phase: then a general text stands in for the reason, and there is no
  // button to change the answer.
  const refused = items.find(({ action, error }) => isPermanent(error) && answers(target)(action));
  const change = () => {
    // Nobody waits for the removal, and its failure is ignored, so the person can answer anew at
    // once.
    if (refused) void discard?.(refused.id).catch(() => {});
    onForget(target);
  };
  // collapsable={false} keeps Android from flattening this view away, so the live region stays in
  // place while its content changes.
  return (
    <View collapsable={false} aria-live="polite" style={styles.feedback}>
      {phase === 'refused' ? (
        <>
          <ScrollView nestedScrollEnabled style={styles.answer}>
            <ActivityAnswer value={target.answer} card={card} />
          </ScrollView>
          <Txt size={12} color={C.muted}>
            {refused
              ? `Не удалось сохранить ответ. ${refusalReason(refused.error)}.`
              : 'Не удалось сохранить ответ. Он остался здесь.'}
          </Txt>
          {canBeRepeated(refused?.error) && (
            <Button title="Повторить" variant="secondary" onPress={onRetry} />
          )}
          {refused && <Button title="Изменить ответ" variant="secondary" onPress={change} />}
        </>
      ) : (
        <View style={styles.line}>
          {phase === 'saving' ? (
            <ActivityIndicator aria-label="Загрузка" size="small" color={C.muted} />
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
