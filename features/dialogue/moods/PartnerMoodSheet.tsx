/*
 * Shows one of three things about the partner: their current mood, a note that the question is
 * already in the dialogue, or a button that asks it. All three are derived from the store at every
 * render, so an answer that arrives while the sheet is open replaces the question. The only state
 * kept here is whether the button was pressed during this opening.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { moodDetail, moodLabel } from '@/domain/moods/moodRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { useNow } from '@/platform/running/useNow';
import { currentMood, moodEmoji } from '@/store/moods/currentMood';
import { isAskedForMood } from '@/store/moods/moodReducer';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Opens the activities that are selected for today. */
  onAddSpark: () => void;
};

/** The partner's mood of today, or a button that asks them for it, once a day. */
export function PartnerMoodSheet(props: Props) {
  // Unmounting while hidden resets `hasAsked` for the next opening.
  return props.visible ? <OpenPartnerMoodSheet {...props} /> : null;
}

function OpenPartnerMoodSheet({ onClose, onAddSpark }: Props) {
  const { state, dispatch } = useApp();
  const motion = useModalMotion(true, true, false, 'sheet');
  const partner = otherPerson(state.activePerson);
  const now = useNow();
  // A mood goes before a question: once there is one, `waits` no longer matters.
  const mood = currentMood(state, partner, now);
  // After the button is pressed, the sheet stays as it is while it closes.
  const [hasAsked, setHasAsked] = useState(false);
  // Without `hasAsked` the dispatched question would swap the button for the note while the sheet
  // is still closing.
  const waits = !hasAsked && isAskedForMood(state, partner, now);
  // The sentence for the need comes first. `moodDetail` steps in if there is no need or no
  // sentence for it, and an empty detail leaves out the line.
  const detail = mood && (voice.moodNeedSentences.get(mood.need ?? '') ?? moodDetail(mood));

  // Both callbacks go to the closing motion as one, so that the activities open after `onClose`
  // has told the parent that this sheet is gone.
  const openSelection = () =>
    motion.exit(() => {
      onClose();
      onAddSpark();
    });
  // The flag is set together with the dispatch, so that no render shows the stored question
  // without it.
  const ask = () => {
    setHasAsked(true);
    dispatch({ type: 'MOOD_REQUEST' });
    motion.exit(onClose);
  };

  return (
    <Sheet visible title={memberName(state, partner)} transition={motion} onClose={onClose}>
      {mood ? (
        <>
          <Row style={styles.about}>
            <Txt size={34} allowFontScaling={false}>
              {moodEmoji(mood.value)}
            </Txt>
            <View style={styles.words}>
              <Txt size={18} weight="semi">
                {moodLabel(mood.value)}
              </Txt>
              {detail ? <Txt color={C.muted}>{detail}</Txt> : null}
            </View>
          </Row>
          <Button title="Открой подборку на сегодня" icon="spark" onPress={openSelection} />
        </>
      ) : waits ? (
        <Txt size={15} color={C.muted}>
          Вопрос уже в диалоге, ответа пока нет.
        </Txt>
      ) : (
        <>
          <Txt size={15} color={C.muted} style={styles.none}>
            Сегодня настроение ещё не выбрано.
          </Txt>
          <Button title="Спросить, как настроение" icon="message-circle" onPress={ask} />
        </>
      )}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  about: { gap: 14, paddingBottom: 12 },
  none: { paddingBottom: 12 },
  words: { flex: 1 },
});
