/*
 * Draws the form for an answer, the page that confirms it, and the page that shows the answers of
 * both partners. The caller decides which of them is on screen. What is typed goes into the store
 * as a draft with each change, so it doesn't depend on the form staying mounted; only the button
 * passes it to the caller.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { authorName } from '@/domain/pair/persons';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { AnswerName } from '@/features/activities/answers/NamedAnswer';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { SHORTEST_ANSWER } from '@/store/tasks/taskReducer';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

// The pages of a task that is answered in writing.

type FormProps = {
  prompt: string;
  draftKey: string;
  stored?: string;
  onDone: (answer: string) => void;
};

export function TaskAnswerForm({ prompt, draftKey, stored = '', onDone }: FormProps) {
  const { state, dispatch } = useApp();
  // The draft is kept for the active person, so two people on one phone write separate ones under
  // the same key.
  const write = (text: string) =>
    dispatch({ type: 'QUESTION_DRAFT', key: draftKey, person: state.activePerson, text });
  // An empty draft counts as none, hence `||` and not `??`: with the draft '' and the stored
  // answer 'чай' the field shows 'чай'.
  const answer = useActivityDraft(draftKey) || stored;
  useArticleLayout();
  return (
    <View style={styles.page}>
      <Prompt text={prompt} />
      <GlassInput
        multiline
        aria-label="Ответ на задание"
        placeholder="Твой ответ"
        maxLength={500}
        value={answer}
        onChangeText={write}
        style={areaStyle}
      />
      <ActivityActions>
        <Button
          title="Сделано"
          disabled={answer.trim().length < SHORTEST_ANSWER}
          onPress={() => {
            // The answer goes out as it was typed. Only the length check trims it, so that spaces
            // can't make a short answer long enough.
            onDone(answer);
            // Empties the draft, or the text would turn up again the next time this key is used.
            write('');
          }}
        />
      </ActivityActions>
    </View>
  );
}

type SavedProps = { answer?: string; waits: boolean; onClose: () => void };

/**
 * Without an answer the card holds just the message. `waits` only changes its wording.
 */
export function SavedAnswer({ answer, waits, onClose }: SavedProps) {
  useArticleLayout();
  return (
    <View style={styles.page}>
      <Card style={styles.card}>
        <Txt size={17} weight="medium">
          {waits ? 'Твой ответ сохранён. Ждём ответ партнёра.' : 'Твой ответ сохранён.'}
        </Txt>
        {answer ? (
          <Txt size={15} color={C.muted}>
            {answer}
          </Txt>
        ) : null}
      </Card>
      <ActivityActions>
        <Button title="Готово" onPress={onClose} />
      </ActivityActions>
    </View>
  );
}

/**
 * The cards have a fixed order, whoever answered first. 'me' and 'partner' are the two persons of
 * the pair, not the reader and the other one, since the active person can be 'partner' too. That
 * is why each card is headed by a name.
 */
export function BothAnswers({ prompt, answers }: { prompt: string; answers: DailyTaskRecord['answers'] }) {
  const { state } = useApp();
  useArticleLayout();
  return (
    <View style={styles.page}>
      <Prompt text={prompt} />
      {(['me', 'partner'] as const).map((person) => (
        <Card key={person} style={styles.card}>
          <AnswerName>{authorName(state, person)}</AnswerName>
          <Txt size={16}>{answers[person]}</Txt>
        </Card>
      ))}
    </View>
  );
}

/**
 * The wording is fitted by `useGenderText` here, so callers pass the task's text unchanged.
 */
function Prompt({ text }: { text: string }) {
  const worded = useGenderText();
  return (
    <Txt role="heading" size={21} weight="serif" style={styles.prompt}>
      {worded(text)}
    </Txt>
  );
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  prompt: { lineHeight: 29, marginBottom: 4 },
  card: { padding: 18, gap: 6 },
});
