/*
 * Shows a guessing game in the dialogue as a title and one closing line made by EventActionLine.
 * Whether it counts as finished is read from the message's system event, not from the game. A
 * finished card takes its score from the notice, while an unfinished one asks standing for the
 * progress of the game.
 */
import { StyleSheet } from 'react-native';
import { memberName } from '@/domain/pair/persons';
import type { GuessGame } from '@/domain/records/games';
import {
  CHAT_CONTENT_GAP,
  CHAT_TEXT_LINE_HEIGHT,
  CHAT_TEXT_SIZE,
  eventCardSurface,
} from '@/features/dialogue/bubbles/messageLook';
import type { ShortNotice } from '@/store/dialogue/shortNotices';
import { bothPicked, howLeft, wasAbandoned } from '@/store/games/guessRounds';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { EventCardProps } from './DialogueSummaryCard';
import { EventActionLine } from './EventActionLine';

type Props = EventCardProps & { notice: ShortNotice; game: GuessGame | undefined };

/** A game of «Кто из нас»: how far it has come, or how it has ended. */
export function GuessGameCard({ message, notice, game, onOpen, onMenu }: Props) {
  const { state } = useApp();
  const finished = message.systemEvent?.status === 'completed';
  // The first line stands in for the title when there is no game, and the rest is the score. For
  // 'A\nB\nC' the score is ['B', 'C'] and the prefix 'B\nC\n', so the action begins on a line of
  // its own.
  const [firstLine, ...score] = notice.text.split('\n');
  return (
    <Card style={eventCardSurface} onPress={onOpen} onLongPress={onMenu} deferLongPress>
      <Row style={styles.head}>
        <Icon name={finished ? 'check-circle' : 'send'} size={14} color={C.sageDark} />
        <Txt size={CHAT_TEXT_SIZE} weight="semi" style={styles.title}>
          {game ? `Кто из нас · ${game.title}` : firstLine}
        </Txt>
      </Row>
      <EventActionLine
        message={message}
        prefix={finished ? score.map((line) => `${line}\n`).join('') : game && `${standing(state, game)} · `}
        action={notice.action ?? (finished ? 'Посмотреть результаты' : 'Продолжить игру')}
      />
    </Card>
  );
}

/**
 * An abandoned game is told first, whatever its stage.
 */
function standing(pair: Parameters<typeof memberName>[0], game: GuessGame): string {
  if (wasAbandoned(game)) return howLeft(game);
  // Only rounds in which both have picked count: 3 such rounds out of 10 give '3/10'. The
  // invitation below is worded from the reader's side, by whether they are the one who began.
  if (game.stage !== 'invited') return `${game.rounds.filter(bothPicked).length}/${game.rounds.length}`;
  return game.first === pair.activePerson
    ? 'Приглашение отправлено'
    : `${memberName(pair, game.first)} приглашает сыграть`;
}

const styles = StyleSheet.create({
  head: { gap: 7, marginBottom: CHAT_CONTENT_GAP },
  title: { flex: 1, lineHeight: CHAT_TEXT_LINE_HEIGHT },
});
