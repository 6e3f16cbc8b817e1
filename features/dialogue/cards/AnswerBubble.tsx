/*
 * Shows a question with its revealed answers as one bubble, whose body takes one of three forms:
 * photos, long answers that can be unfolded, or plain message texts. If the card asks for media
 * but there are no photos to show, a button that calls `onOpen` is added. A press on the bubble
 * also calls `onOpen`, while a press on a photo measures its thumbnail and opens the viewer here.
 * The state `viewed` alone decides whether the viewer is up, and the row is told through
 * `useMessageCover`.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { asksForMedia } from '@/domain/activities/answers';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageStamp } from '@/features/dialogue/bubbles/MessageStamp';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import {
  CHAT_BUBBLE_INSET,
  CHAT_CONTENT_GAP,
  CHAT_MESSAGE_GAP,
  CHAT_TEXT_LINE_HEIGHT,
  CHAT_TEXT_SIZE,
  dialogueColors,
} from '@/features/dialogue/bubbles/messageLook';
import { measurePhotoOrigin } from '@/media/viewer/measurePhotoOrigin';
import { type PhotoOrigin, PhotoViewer } from '@/media/viewer/PhotoViewer';
import { haptic } from '@/platform/input/haptic';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Button } from '@/ui/kit/Button';
import { MessageHighlightContent } from '@/ui/kit/messageHighlight';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import type { EventCardProps } from './DialogueSummaryCard';
import { useMessageCover } from './messageCover';
import { PHOTO_RADIUS, PhotoAnswers } from './PhotoAnswers';
import { isLongAnswer } from './questionSummary';

type Props = EventCardProps & {
  question: string;
  answers: string[];
  /** Shown in place of the answers, when both have answered with a photo. */
  photos: string[];
  /**
   * If undefined, no answer can be recognised as an option and no media button is shown. The texts
   * still appear.
   */
  card: MaterialCard | undefined;
  author: Person;
  /** The day on which the author answered. Only given if the message stands under the date of another day. */
  day?: string;
  /** Names the question, the reader and the photos. If it changes, the photo viewer closes. */
  albumKey: string;
  /**
   * Squares off the lower left corner, from a radius of 17 to 5.
   */
  showTail: boolean;
};

/** An answer that is already revealed to the reader. It looks like a message that replies to the question. */
export function AnswerBubble(props: Props) {
  const { message, question, answers, photos, card, author, day, albumKey, showTail, onOpen, onMenu } = props;
  // The question is addressed to the author of the answers, so both forms follow the author's
  // gender and not the reader's.
  const asQuestion = useGenderText(author);
  const asAnswer = useGenderText(author, 'answer');
  // The key is the `albumKey` at the time of the press, and `index` counts from 0 within `photos`.
  const [viewed, setViewed] = useState<{ key: string; index: number; origin?: PhotoOrigin }>();
  // Setting state while rendering makes React start over before it shows anything, so the viewer
  // never appears with the index of an old album over new photos. The condition is false on the
  // next pass, which ends the loop.
  if (viewed && viewed.key !== albumKey) setViewed(undefined);
  useMessageCover(viewed !== undefined);

  // The viewer opens only after the measurement. If `albumKey` changes in the meantime, the state
  // is set with the old key, and the check above clears it again at the next render.
  const openPhoto = async (index: number, thumbnail: View | null) =>
    setViewed({ key: albumKey, index, origin: await measurePhotoOrigin(thumbnail, PHOTO_RADIUS) });

  // A chosen option gets the endings for its author's gender. What people have typed themselves stays as it is.
  const texts = answers.map((text) => (card?.options?.includes(text) ? asAnswer(text) : text));
  // Judged by the stored answers and not by the worded ones. One long answer is enough to put all
  // of them into the unfolding form.
  const long = answers.some(isLongAnswer);
  const hasPhotos = photos.length > 0;
  // Photos come first: with photos to show, the bubble offers them directly and needs no button
  // for opening the answer.
  const hasMedia = !hasPhotos && card !== undefined && asksForMedia(card);
  // The pressable and the highlight get the same styles, so that the highlight has the same
  // corners as the bubble, with or without the tail.
  const surface = [styles.bubble, showTail && styles.tail];
  return (
    <View style={styles.block}>
      <GlassPressable
        // A bubble that contains buttons isn't a button itself: a screen reader couldn't reach buttons within a button.
        role={hasPhotos || hasMedia || long ? 'group' : 'button'}
        onPress={() => {
          // The tap is felt before `onOpen` runs, whatever that leads to.
          haptic();
          onOpen();
        }}
        {...messagePressProps(onMenu, true)}
        style={surface}
      >
        <MessageHighlightContent surfaceStyle={surface}>
          <View style={styles.question}>
            <Txt size={CHAT_TEXT_SIZE} weight="semi" color={C.sageDark} style={styles.text}>
              {asQuestion(question)}
            </Txt>
          </View>
          {day && (
            <Txt size={12} color={C.muted}>
              {`Ответ от ${day}`}
            </Txt>
          )}
          {hasPhotos ? (
            <PhotoAnswers photos={photos} card={card} message={message} onOpen={openPhoto} onMenu={onMenu} />
          ) : long ? (
            <LongAnswers texts={texts} message={message} />
          ) : (
            texts.map((text) => <MessageText key={text} text={text} message={message} />)
          )}
          {hasMedia && (
            <Button
              variant="ghost"
              compact
              title={card.answerFormat === 'voice' ? 'Прослушать ответ' : 'Открыть ответ'}
              onPress={onOpen}
            />
          )}
        </MessageHighlightContent>
      </GlassPressable>
      {viewed && (
        <PhotoViewer
          values={photos}
          initialIndex={viewed.index}
          initialOrigin={viewed.origin}
          onClose={() => setViewed(undefined)}
        />
      )}
    </View>
  );
}

/**
 * One switch unfolds all the answers together. Folded, each answer is cut to 6 lines of its own,
 * so two answers may take up to 12. The stamp stands once in the foot, beside the switch, because
 * these texts are plain `Txt` and not `MessageText`.
 */
function LongAnswers({ texts, message }: { texts: string[]; message: ChatMessage }) {
  // Lives only as long as this component: an answer that is mounted anew starts folded.
  const [expanded, setExpanded] = useState(false);
  return (
    <View>
      {texts.map((text) => (
        <Txt key={text} size={CHAT_TEXT_SIZE} lines={expanded ? undefined : 6} style={styles.text}>
          {text}
        </Txt>
      ))}
      <Row style={styles.foot}>
        <Pressable
          role="button"
          aria-label={expanded ? 'Свернуть ответы' : 'Ещё'}
          aria-expanded={expanded}
          onPress={() => setExpanded(!expanded)}
          style={styles.toggle}
        >
          <Txt size={12} weight="semi" color={C.sageDark}>
            {expanded ? 'Свернуть' : 'Ещё'}
          </Txt>
        </Pressable>
        <MessageStamp message={message} />
      </Row>
    </View>
  );
}

/**
 * The foot's negative margin takes back the bubble's bottom padding of 9. Its switch is 44 high
 * for the finger, and would otherwise leave a wide empty strip under the text.
 */
const styles = StyleSheet.create({
  block: { alignSelf: 'flex-start', width: '88%', marginBottom: CHAT_MESSAGE_GAP },
  bubble: {
    gap: CHAT_CONTENT_GAP,
    padding: CHAT_BUBBLE_INSET,
    borderRadius: 17,
    backgroundColor: dialogueColors.partner,
  },
  tail: { borderBottomLeftRadius: 5 },
  question: {
    paddingVertical: 6,
    paddingHorizontal: 9,
    borderTopRightRadius: 7,
    borderBottomRightRadius: 7,
    borderLeftWidth: 2,
    borderLeftColor: '#A85E58',
    backgroundColor: dialogueColors.partnerQuote,
  },
  text: { lineHeight: CHAT_TEXT_LINE_HEIGHT },
  foot: { justifyContent: 'space-between', marginBottom: -CHAT_BUBBLE_INSET },
  toggle: { justifyContent: 'center', minWidth: 64, minHeight: 44 },
});
