import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { isUnknownContent } from '@/domain/dialogue/cardKind';
import { hasMoreThanPictures } from '@/domain/dialogue/messageContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageLinkPreviews } from '@/features/dialogue/bubbles/MessageLinkPreviews';
import { MessageReactions } from '@/features/dialogue/bubbles/MessageReactions';
import { MessageStamp } from '@/features/dialogue/bubbles/MessageStamp';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { messageClock } from '@/features/dialogue/bubbles/messageDays';
import {
  CHAT_BUBBLE_INSET,
  CHAT_CONTENT_WIDTH,
  CHAT_MESSAGE_GAP,
  dialogueColors,
} from '@/features/dialogue/bubbles/messageLook';
import { QuoteCard } from '@/features/dialogue/bubbles/QuoteCard';
import { useMessageWording } from '@/features/dialogue/bubbles/useMessageWording';
import { originOfBubble } from '@/platform/screen/messageOrigin';
import { messagePreview } from '@/store/dialogue/messageTexts';
import { groupedReactions } from '@/store/dialogue/reactions';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { contentEdge } from '@/ui/glass/glassTones';
import { Icon } from '@/ui/icons/Icon';
import { MessageHighlightContent } from '@/ui/kit/messageHighlight';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { AnswerBlock } from './AnswerBlock';
import { MessageAttachments, PlainText } from './MessageAttachments';
import type { MessageRoutes } from './messageRoutes';
import { hasMedia, isLinked } from './messageSides';

export type BubbleProps = {
  message: ChatMessage;
  /** The author's name for screen readers. Others see who has written it by the side on which the bubble stands. */
  author: string;
  own: boolean;
  /** The name of the first author, if the message is forwarded. */
  origin?: string;
  tail: boolean;
  /** Whether the message shows a question with its answers. */
  answered: boolean;
  /** Whether recorded answers in the message can be played. They can't while the dialogue is out of sight. */
  audible: boolean;
  routes: MessageRoutes;
};

/** The padding of a bubble around a picture: less than around text. */
const RIM = 5;

/** Shown in place of a message that only a newer version can show. */
const NEWER = 'Здесь что-то новое. Обнови Kerno, чтобы увидеть.';

export function MessageBubble({
  message,
  author,
  own,
  origin,
  tail,
  answered,
  audible,
  routes,
}: BubbleProps) {
  const { replyTo, voice, sharedNote, sharedWish } = message;
  const wordingOf = useMessageWording();
  const text = isUnknownContent(message) ? NEWER : wordingOf(message, message.text);
  const media = hasMedia(message);
  const reacted = groupedReactions(message).length > 0;
  const isEntry = Boolean(sharedNote || sharedWish);
  const carriesStamp = isEntry || Boolean(voice);
  const textOnly = Boolean(text || answered) && !(media || hasMoreThanPictures(message) || reacted);
  const inset = media ? RIM : CHAT_BUBBLE_INSET;
  const besideMedia = media && styles.besideMedia;

  const route = routeOf(message);
  const openMenu = () => routes.openMenu(message);

  let words: ReactNode = null;
  if (answered) words = <AnswerBlock message={message} own={own} stamped={textOnly} active={audible} />;
  else if (textOnly) words = <MessageText text={text} message={message} />;
  else if (text) words = <PlainText text={text} style={besideMedia} />;

  const surface = [
    styles.panel,
    own ? styles.own : styles.others,
    tail && styles[own ? 'ownTail' : 'othersTail'],
    { width: bubbleWidth(message) },
  ];
  return (
    <GlassPanel tone={own ? 'bubble' : 'card'} style={surface}>
      <MessageHighlightContent surfaceStyle={surface}>
        {replyTo && (
          <View style={styles.quote}>
            <QuoteCard
              quote={replyTo}
              outgoing={own}
              onPress={() => routes.jumpTo(replyTo.id)}
              onMenu={openMenu}
            />
          </View>
        )}
        <Pressable
          {...messagePressProps(openMenu, true)}
          // If this were `accessible`, a screen reader couldn't reach the buttons of the player inside.
          accessible={!voice}
          role={route && !voice && !answered ? 'button' : undefined}
          aria-label={labelOf({ ...message, text })}
          {...originOfBubble(`${author}, ${messageClock(message)}`)}
          onPress={() => route && routes[route](message)}
          style={[
            { padding: inset, paddingBottom: textOnly || carriesStamp ? CHAT_BUBBLE_INSET : 2 },
            !route && styles.inert,
          ]}
        >
          {origin !== undefined && (
            <Row style={[styles.forwarded, besideMedia]}>
              <Icon name="corner-up-right" size={11} color={C.sageDark} />
              <Txt
                size={10}
                color={C.sageDark}
                lines={1}
                style={styles.shrinks}
              >{`Переслано · ${origin}`}</Txt>
            </Row>
          )}
          <MessageAttachments message={message} showPhotoIn={routes.showPhotoIn} />
          {/* The text of a shared note or wish only repeats what stands on its card. */}
          {!isEntry && words}
        </Pressable>
        {!sharedNote && !answered && <MessageLinkPreviews message={message} />}
        {!textOnly && (reacted || !carriesStamp) && (
          <View style={[styles.footer, { paddingBottom: inset }]}>
            <MessageReactions message={message} />
            {!carriesStamp && (
              <View style={styles.stamp}>
                <MessageStamp message={message} />
              </View>
            )}
          </View>
        )}
      </MessageHighlightContent>
    </GlassPanel>
  );
}

/**
 * A bubble with a photo, a drawing, a player, a note or a wish is exactly as wide as that. A long caption or quote
 * would widen the bubble otherwise, and leave empty space beside it.
 */
function bubbleWidth(message: ChatMessage): number | undefined {
  const { voice, sharedNote, sharedWish } = message;
  const around = (width: number, inset: number) => width + 2 * (inset + contentEdge.borderWidth);
  if (sharedNote || sharedWish) return around(CHAT_CONTENT_WIDTH.entry, CHAT_BUBBLE_INSET);
  if (hasMedia(message)) return around(CHAT_CONTENT_WIDTH.media, RIM);
  return voice && around(CHAT_CONTENT_WIDTH.voice, CHAT_BUBBLE_INSET);
}

function routeOf(message: ChatMessage) {
  if (message.file || message.location) return 'openAttachment';
  if (hasMedia(message)) return 'openPhoto';
  return isLinked(message) ? 'open' : undefined;
}

function labelOf(message: ChatMessage): string {
  if (message.file) return `Открыть файл: ${message.file.name}`;
  return message.location ? 'Открыть геопозицию на карте' : messagePreview(message);
}

const styles = StyleSheet.create({
  panel: { maxWidth: '88%', marginBottom: CHAT_MESSAGE_GAP, borderRadius: 17, overflow: 'hidden' },
  own: { alignSelf: 'flex-end', backgroundColor: dialogueColors.mine },
  others: { alignSelf: 'flex-start', backgroundColor: dialogueColors.partner },
  ownTail: { borderBottomRightRadius: 5 },
  othersTail: { borderBottomLeftRadius: 5 },
  quote: { marginTop: 7, marginHorizontal: 7 },
  inert: { cursor: 'auto' },
  forwarded: { gap: 4, marginBottom: 5 },
  shrinks: { flexShrink: 1 },
  besideMedia: { marginHorizontal: RIM },
  footer: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'flex-end',
    gap: 8,
    paddingHorizontal: CHAT_BUBBLE_INSET,
  },
  stamp: { marginLeft: 'auto' },
});
