/*
 * Renders a card that is closed for answers in one of two ways: a single note that it was skipped,
 * or one card per reply. A skip wins, so the replies aren't rendered next to the note, and only
 * the reader's own answer may stand there. That answer is left out when it equals `skippedAnswer`,
 * because the note already says so.
 */
import { StyleSheet, View } from 'react-native';
import { skippedAnswer } from '@/domain/activities/answers';
import { persons } from '@/domain/pair/persons';
import { NamedAnswer } from '@/features/activities/answers/NamedAnswer';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { QuestionView } from './questionView';

type Props = { view: QuestionView; isTask: boolean; active: boolean };

/** Under a card that takes no more answers: that it was skipped, or what both have said. */
export function SettledCard({ view: { card, skipped, ownAnswer, replies }, isTask, active }: Props) {
  // Replies follow the order of `persons`, not the order of arrival. The person is also the React
  // key, so each may have only one reply here.
  return (
    <View style={styles.column}>
      {skipped ? (
        <Card style={styles.card}>
          <Txt color={C.muted}>
            {isTask
              ? 'Задание пропущено. Ответы остаются скрытыми.'
              : 'Вопрос пропущен. Ответы остаются скрытыми.'}
          </Txt>
          {ownAnswer && ownAnswer !== skippedAnswer ? (
            <ActivityAnswer value={ownAnswer} card={card} active={active} />
          ) : null}
        </Card>
      ) : (
        persons
          .flatMap((person) => replies.filter((reply) => reply.person === person))
          .map((reply) => (
            <Card key={reply.person} style={styles.card}>
              <NamedAnswer {...reply} card={card} active={active} />
            </Card>
          ))
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 10, marginTop: 12 },
  card: { padding: 16, gap: 8 },
});
