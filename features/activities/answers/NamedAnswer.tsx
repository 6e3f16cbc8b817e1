import { StyleSheet, View } from 'react-native';
import { mediaAnswer } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { voiceTime } from '@/store/dialogue/voiceMessages';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  person: Person;
  name: string;
  value?: string;
  card: MaterialCard;
  active: boolean;
  /** Whether this is a photo that stands in one row with the other person's photo. */
  beside?: boolean;
};

/** Whether the answers stand side by side. Two photos do: one below the other, a phone would show only the first. */
export const standBeside = (answers: readonly (string | undefined)[]): boolean =>
  answers.length > 1 && answers.every((answer) => answer && mediaAnswer(answer)?.kind === 'photo');

/** An answer that the reader may see, under the name of who gave it. */
export function NamedAnswer({ person, name, value = '', card, active, beside }: Props) {
  const media = mediaAnswer(value);
  const answer = (
    <ActivityAnswer
      person={person}
      value={value}
      card={card}
      active={active}
      controlSize={44}
      previewHeight={beside ? 80 : undefined}
      // A drawing is never cropped, as every corner of it may matter.
      photoResizeMode={beside && !card.drawing ? 'cover' : 'contain'}
    />
  );
  // The person's name and the play button share one row, because two recordings have to fit under a card.
  if (media?.kind === 'voice') {
    return (
      <Row style={styles.voice}>
        <View style={styles.speaker}>
          <AnswerName>{name}</AnswerName>
          {media.seconds ? (
            <Txt size={13} color={C.muted}>
              {voiceTime(media.seconds)}
            </Txt>
          ) : null}
        </View>
        <View style={styles.control}>{answer}</View>
      </Row>
    );
  }
  return (
    <View style={styles.answer}>
      <AnswerName>{name}</AnswerName>
      {answer}
    </View>
  );
}

export function AnswerName({ children }: { children: string }) {
  return (
    <Txt size={12} weight="semi" color={C.sageDark} lines={1} style={styles.name}>
      {children}
    </Txt>
  );
}

const styles = StyleSheet.create({
  answer: { gap: 2 },
  voice: { justifyContent: 'space-between', gap: 12, marginVertical: -3 },
  speaker: { flexShrink: 1, gap: 2 },
  control: { flexShrink: 1 },
  name: { flexShrink: 1, lineHeight: 16 },
});
