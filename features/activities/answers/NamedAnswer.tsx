import { StyleSheet, View } from 'react-native';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { person: Person; name: string; value?: string; card: MaterialCard; active: boolean };

/** An answer that is open, under the name of who gave it. */
export function NamedAnswer({ person, name, value = '', card, active }: Props) {
  return (
    <View style={styles.answer}>
      <AnswerName>{name}</AnswerName>
      <ActivityAnswer person={person} value={value} card={card} active={active} controlSize={48} />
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
  name: { flexShrink: 1, lineHeight: 16 },
});
