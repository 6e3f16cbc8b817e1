import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { skippedAnswer } from '@/domain/activities/answers';
import type { MaterialCard } from '@/domain/catalogue/types';
import { authorName, persons } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { C } from '@/ui/tokens';
import { BrowserBackActive } from '@/ui/viewport/useBrowserBack';
import { NamedAnswer, standBeside } from './NamedAnswer';

// What stands under a card that takes no more answers.

type Props = { card: MaterialCard; active: boolean };

type SkippedProps = Props & { note: string; ownAnswer: string | undefined };

export function SkippedNote({ note, ownAnswer, card, active }: SkippedProps) {
  return (
    <Card style={[styles.column, styles.card]}>
      <Txt color={C.muted}>{note}</Txt>
      {ownAnswer && ownAnswer !== skippedAnswer ? (
        <ActivityAnswer value={ownAnswer} card={card} active={active} />
      ) : null}
    </Card>
  );
}

type OpenProps = Props & { answers: Partial<Record<Person, string>> | undefined; note?: string };

/** Shows both answers to a card. The caller has to check first that the reader may see them. */
export function OpenAnswers({ answers, note, card, active }: OpenProps) {
  const { state } = useApp();
  const noticeDepth = useContext(NoticeDepth);
  const isReached = useContext(BrowserBackActive);
  const beside = standBeside(persons.map((person) => answers?.[person]));
  return (
    <View style={styles.column}>
      {note ? <Txt color={C.muted}>{note}</Txt> : null}
      <View style={[styles.answers, beside && styles.beside]}>
        {persons.map((person) => (
          <Card key={person} style={[styles.card, beside && styles.half]}>
            <NamedAnswer
              person={person}
              name={authorName(state, person)}
              value={answers?.[person]}
              card={card}
              active={active}
              beside={beside}
            />
          </Card>
        ))}
      </View>
      {/* Notices stand above the answers here. In their usual place, the notice that an answer was accepted would cover
          the partner's answer, which has opened just then. */}
      <NoticeHost
        active={active && isReached}
        priority={100 + noticeDepth}
        bottom="100%"
        gap={20}
        sides={0}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  // The spaces are small, so that two short answers can be seen whole on a small phone.
  column: { gap: 8, marginTop: 2, marginHorizontal: 4 },
  answers: { gap: 8 },
  beside: { flexDirection: 'row' },
  card: { paddingHorizontal: 16, paddingVertical: 11, gap: 8 },
  half: { flex: 1, paddingHorizontal: 12 },
});
