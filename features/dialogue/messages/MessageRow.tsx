/*
 * Draws one row of the history: a day label where a new day starts, then the message inside its
 * gesture area and its boundary. The stored message is first turned into what the reader should
 * see, and that form goes both to the drawn content and to the routes that the gestures call. The
 * content is then a card for a wanted date, a system card or an ordinary bubble, tried in this
 * order. The row is memoized, so it relies on props that keep their identity while nothing
 * changes.
 */
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { SharedValue } from 'react-native-reanimated';
import { dateInterestMaterial } from '@/domain/activities/dateInterest';
import type { DayStamp, Person } from '@/domain/records/pairState';
import { MessageReactions } from '@/features/dialogue/bubbles/MessageReactions';
import { chatDateLabel, messageClock, messageDay } from '@/features/dialogue/bubbles/messageDays';
import { CHAT_BUBBLE_INSET, CHAT_MESSAGE_GAP } from '@/features/dialogue/bubbles/messageLook';
import { DialogueSummaryCard } from '@/features/dialogue/cards/DialogueSummaryCard';
import { useNow } from '@/platform/running/useNow';
import { originOfRow } from '@/platform/screen/messageOrigin';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { MessageBoundary } from './MessageBoundary';
import { type BubbleProps, MessageBubble } from './MessageBubble';
import { MessageGesture } from './MessageGesture';
import { asReaderSees, isSystemCard } from './messageSides';
import { SystemCard } from './SystemCard';

/**
 * `own` is left out because the row works it out itself, from `reader` and the message as that
 * reader sees it.
 */
type Props = Omit<BubbleProps, 'own'> & {
  reader: Person;
  author: string;
  startsDay: boolean;
  arrived: boolean;
  /**
   * Only the row to be highlighted gets this value. Its level can then animate without a new
   * render, as a shared value keeps its identity while its content changes.
   */
  highlight?: SharedValue<number>;
};

/** `arrived` counts only when a message is first drawn, so the row isn't drawn again when that changes. */
const looksTheSame = ({ arrived: _before, ...before }: Props, { arrived: _now, ...now }: Props) =>
  (Object.keys(now) as (keyof typeof now)[]).every((name) => now[name] === before[name]);

export const MessageRow = memo(function MessageRow(props: Props) {
  const { reader, startsDay, arrived, highlight, routes } = props;
  // A request for a mood that the reader has sent gets `from: reader` here. Whatever is below must
  // use this `message` and not `props.message`, or the request would show as a system card to the
  // person who asked.
  const message = asReaderSees(props.message, reader);
  return (
    <View testID="dialogue-message" {...originOfRow(`${props.author}, ${messageClock(message)}`)}>
      {startsDay && <DayLabel day={messageDay(message)} />}
      <MessageGesture
        animateArrival={arrived}
        highlight={highlight}
        onActive={(active) => routes.touch(message.id, active)}
        onMenu={() => routes.openMenu(message)}
        onReply={() => routes.replyTo(message)}
      >
        <MessageBoundary message={message}>
          <MessageContent {...props} message={message} />
        </MessageBoundary>
      </MessageGesture>
    </View>
  );
}, looksTheSame);

function MessageContent({ reader, author, ...props }: Props) {
  const { message, tail, routes, origin } = props;
  const wantedDate = dateInterestMaterial(message);
  // This comes before the check for system cards, so a message with a date to show gets this card
  // whoever sent it. For a forwarded one, `origin` names the first sender, and `author` is only
  // the fallback.
  if (wantedDate) {
    return (
      <>
        <DialogueSummaryCard
          chevron
          message={message}
          title={wantedDate.title}
          subtitle={`${origin ?? author} хочет на это свидание`}
          onOpen={() => routes.onOpenEvent(message)}
          onMenu={() => routes.openMenu(message)}
        />
        <View style={styles.reactions}>
          <MessageReactions message={message} />
        </View>
      </>
    );
  }
  if (isSystemCard(message)) return <SystemCard message={message} tail={tail} routes={routes} />;
  return <MessageBubble {...props} author={author} own={message.from === reader} />;
}

/**
 * A component of its own, so that a new time from `useNow` draws just the label again and not the
 * whole row.
 */
function DayLabel({ day }: { day: DayStamp | null }) {
  const now = useNow();
  return (
    <View style={styles.day}>
      <Txt size={11} weight="medium" color={C.sageDark}>
        {chatDateLabel(day, now)}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  // They hang on their card, with the gap below them. Between two gaps they would seem to belong to the next message.
  reactions: {
    marginTop: -CHAT_MESSAGE_GAP,
    marginBottom: CHAT_MESSAGE_GAP,
    paddingHorizontal: CHAT_BUBBLE_INSET,
  },
  day: {
    alignSelf: 'center',
    marginTop: 8,
    marginBottom: 10,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: 11,
    backgroundColor: 'rgba(23,21,22,.62)',
  },
});
