import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { mediaAnswer } from '@/domain/activities/answers';
import { memberName, persons } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { dialogueColors } from '@/features/dialogue/bubbles/messageLook';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { questionAnswerContent } from '@/store/dialogue/messageTexts';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { PlainText } from './MessageAttachments';

type Props = {
  message: ChatMessage;
  own: boolean;
  /** Whether the last answer ends with the time of the message. */
  stamped: boolean;
  active: boolean;
};

/** A question and its answers, inside a message's bubble. Shows nothing until they are revealed to the reader. */
export function AnswerBlock({ message, own, stamped, active }: Props) {
  const { state } = useApp();
  const content = questionAnswerContent(state, message);
  // The question is worded for the person who answered it, and not for the one who has forwarded it.
  const author = persons.find((person) => memberName(state, person) === content?.answers[0]?.name);
  const worded = useGenderText(author);
  if (!content) return null;
  const session = state.scenarioSessions.find(({ id }) => id === message.scenarioSessionId);
  const oneWay = session?.interaction === 'one-way';

  return (
    <View style={styles.block}>
      <View
        style={[styles.question, { backgroundColor: dialogueColors[own ? 'mineQuote' : 'partnerQuote'] }]}
      >
        <Txt size={12} weight="semi" color={C.sageDark} style={styles.questionText}>
          {worded(content.question)}
        </Txt>
      </View>
      {content.answers.map(({ name, text }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: answers keep their order, and both names may be the same
        <View key={index}>
          {!oneWay && (
            <Txt size={10} weight="semi" color={C.muted}>
              {name}
            </Txt>
          )}
          {oneWay && mediaAnswer(text) ? (
            <ActivityAnswer value={text} active={active} previewHeight={220} messageId={message.id} />
          ) : stamped && index === content.answers.length - 1 ? (
            <MessageText text={text} message={message} />
          ) : (
            <PlainText text={text} />
          )}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  block: { gap: 9 },
  question: {
    paddingHorizontal: 9,
    paddingVertical: 6,
    borderLeftWidth: 2,
    borderLeftColor: '#A85E58',
    borderTopRightRadius: 7,
    borderBottomRightRadius: 7,
  },
  questionText: { lineHeight: 18 },
});
