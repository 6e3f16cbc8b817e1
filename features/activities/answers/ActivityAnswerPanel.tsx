import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { ActivityOptionsPanel } from './ActivityOptionsPanel';
import { AnswerName, NamedAnswer } from './NamedAnswer';

export type ActivityReply = {
  person: Person;
  name: string;
  value?: string;
  /** Whether the answer has been given, but is still hidden from the reader. */
  locked?: boolean;
};

type Props = {
  replies: readonly ActivityReply[];
  waiting?: string | null;
  card: MaterialCard;
  /** The field or buttons for an answer, or the buttons that lead to the next card. */
  footer?: ReactNode;
  active?: boolean;
};

export const LOCKED_REPLY_HEIGHT = 64;

/** What stands under a question: the answers of the two, and below them the field for an answer or the buttons. */
export function ActivityAnswerPanel({ replies, waiting, card, footer, active = true }: Props) {
  return (
    <ActivityOptionsPanel grid={false} footer={footer} footerOnly={!waiting && replies.length === 0}>
      {waiting ? (
        <Txt
          aria-live="polite"
          size={12}
          color={C.muted}
          maxFontSizeMultiplier={GROWTH.panel}
          style={styles.waiting}
        >
          {waiting}
        </Txt>
      ) : null}
      {replies.map(({ person, name, value, locked }) =>
        locked ? (
          <LockedReply key={person} name={name} />
        ) : (
          <View key={person} style={styles.reply}>
            <NamedAnswer person={person} name={name} value={value} card={card} active={active} />
          </View>
        ),
      )}
    </ActivityOptionsPanel>
  );
}

function LockedReply({ name }: { name: string }) {
  return (
    <View accessible role="group" aria-label={`${name}. Ответ скрыт`} style={styles.reply}>
      <View aria-hidden style={styles.locked}>
        <View style={styles.named}>
          <AnswerName>{name}</AnswerName>
          <Icon name="lock" size={12} color={C.gold} />
        </View>
        <View style={[styles.bar, { width: '64%' }]} />
        <View style={[styles.bar, { width: '39%' }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  waiting: { textAlign: 'center' },
  reply: {
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: C.line,
    backgroundColor: C.card,
  },
  named: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  locked: { gap: 4, paddingBottom: 2 },
  bar: { height: 5, borderRadius: 3, backgroundColor: C.line },
});
