/*
 * Shows the outcome of a step from the `ScenarioStep` that `scenarioStep` has computed. A skipped
 * step displays at most this person's own answer, while a revealed one displays the answers of
 * both and a button to go on or close. Neither component looks at `skipped` or `revealed` itself,
 * so the caller has to pick the one that fits the step.
 */
import { StyleSheet, View } from 'react-native';
import { skippedAnswer } from '@/domain/activities/answers';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { memberName, persons } from '@/domain/pair/persons';
import type { ScenarioSession } from '@/domain/records/sessions';
import { NamedAnswer } from '@/features/activities/answers/NamedAnswer';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { ScenarioStep } from './scenarioStep';

// What stands under the card of a step that takes no more answers.

type Props = { step: ScenarioStep; active: boolean };

/**
 * An own answer equal to `skippedAnswer` isn't displayed, and neither is a missing or empty one;
 * the notice then stands alone.
 */
export function SkippedStep({ step: { card, ownAnswer }, active }: Props) {
  return (
    <View style={styles.column}>
      <Card style={styles.card}>
        <Txt color={C.muted}>{voice.singleQuestionSkipped}</Txt>
        {ownAnswer && ownAnswer !== skippedAnswer ? (
          <ActivityAnswer value={ownAnswer} card={card} active={active} />
        ) : null}
      </Card>
    </View>
  );
}

type RevealedProps = Props & { session: ScenarioSession; onGoOn: () => void; onClose: () => void };

/**
 * The button depends on which step is viewed. The current step of an ended session offers «Готово»
 * and closes, and that of a running session offers «Дальше». Any other step offers «Продолжить
 * сценарий», even when the session has ended.
 */
export function RevealedStep({ session, step: { card, isCurrent }, active, onGoOn, onClose }: RevealedProps) {
  const { state } = useApp();
  return (
    <View style={styles.column}>
      {session.agreementDeclinedAt !== undefined && (
        <Txt color={C.muted}>
          Вы пока не договорились. Действие не начиналось; к нему можно вернуться в новом сценарии.
        </Txt>
      )}
      {persons.map((person) => (
        <Card key={person} style={styles.card}>
          <NamedAnswer
            person={person}
            name={memberName(state, person)}
            value={session.answers[card.id]?.[person]}
            card={card}
            active={active}
          />
        </Card>
      ))}
      <ActivityActions fullWidth>
        {isCurrent && session.endedAt ? (
          <Button title="Готово" onPress={onClose} />
        ) : (
          <Button title={isCurrent ? 'Дальше' : 'Продолжить сценарий'} onPress={onGoOn} />
        )}
      </ActivityActions>
    </View>
  );
}

const styles = StyleSheet.create({
  // Two short answers are seen whole on a small phone.
  column: { gap: 8, marginTop: 2 },
  card: { paddingHorizontal: 16, paddingVertical: 11, gap: 8 },
});
