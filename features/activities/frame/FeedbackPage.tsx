/*
 * Draws the sheet in which a comment on an activity is written and sent. It keeps no state of its
 * own: the comment, the error and whether a sending is under way come from `feedback`, which the
 * parent holds, so closing the page doesn't by itself lose the text. While the comment is being
 * sent, the field can't be edited and the button is disabled.
 */
import type { Ref } from 'react';
import { StyleSheet } from 'react-native';
import { keyboard } from '@/platform/input/keyboard';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import type { Feedback } from './useFeedback';

type Props = {
  visible: boolean;
  materialTitle: string;
  feedback: Feedback;
  /**
   * Lets the parent close the page from outside, as `ActivityFrame` does after a successful
   * sending.
   */
  closeHandle: Ref<SheetCloseHandle>;
  onClose: () => void;
};

/** Where a person tells us what they think of an activity. */
export function FeedbackPage({ visible, materialTitle, feedback, closeHandle, onClose }: Props) {
  const { comment, sending, error } = feedback;
  return (
    <Sheet
      full
      visible={visible}
      title="Обратная связь"
      closeHandle={closeHandle}
      onClose={() => {
        // The field may still have the focus, and its keyboard shouldn't stay open over the
        // activity.
        keyboard.dismiss();
        onClose();
      }}
      contentStyle={styles.content}
    >
      <Txt size={17} weight="serif">
        {materialTitle}
      </Txt>
      <GlassInput
        multiline
        aria-label="Твой отзыв"
        placeholder="Что понравилось или что стоит изменить?"
        maxLength={2000}
        readOnly={sending}
        value={comment}
        onChangeText={feedback.setComment}
        style={[areaStyle, styles.input]}
      />
      {error ? (
        <Txt role="alert" size={13} color={C.muted}>
          {error}
        </Txt>
      ) : null}
      <Button
        title={sending ? 'Отправляем…' : 'Отправить отзыв'}
        disabled={sending || !comment.trim()}
        onPress={feedback.send}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  content: { gap: 16 },
  input: { minHeight: 150 },
});
