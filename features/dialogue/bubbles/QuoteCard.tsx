/*
 * Draws the strip for a quoted message: a thumbnail if the quote has an image, the author's name
 * unless it comes from the system, and up to two lines of preview. The quoted text is first put
 * into the right gender and then goes through `messagePreview`, whose result is both the visible
 * text and the spoken label. A press calls `onPress`, and the menu gesture is added only if
 * `onMenu` is given.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { authorName } from '@/domain/pair/persons';
import type { ChatReplyQuote } from '@/domain/records/dialogue';
import { messagePreview } from '@/store/dialogue/messageTexts';
import { useApp } from '@/store/storeContext';
import { messagePressProps } from '@/ui/kit/messagePress';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { dialogueColors } from './messageLook';
import { useMessageWording } from './useMessageWording';

type Props = {
  quote: ChatReplyQuote;
  /** Whether the quote stands in a message of the reader's own. */
  outgoing?: boolean;
  onPress: () => void;
  onMenu?: () => void;
};

/** The message that a reply answers. */
export function QuoteCard({ quote, outgoing = false, onPress, onMenu }: Props) {
  const { state } = useApp();
  const { from, text, imageKey, imageUri, scenarioSessionId } = quote;
  // Null marks a quote of the system: the name is left out and the left border takes another
  // colour.
  const author = from === 'system' ? null : authorName(state, from);
  const wordingOf = useMessageWording();
  const asAnswer = useGenderText(from === 'system' ? undefined : from, 'answer');
  // A quote doesn't say whether its text was picked or typed. It counts as picked if a card of the
  // quote's own scenario session has exactly this text among its options.
  const isOption = state.scenarioSessions.some(
    ({ id, cards }) => id === scenarioSessionId && cards.some(({ options }) => options?.includes(text)),
  );
  // A picked option is worded for the gender of the person who chose it, any other text by the
  // rules for the reader.
  const preview = messagePreview({ ...quote, text: isOption ? asAnswer(text) : wordingOf(quote, text) });
  return (
    <Pressable
      role="button"
      aria-label={`Ответ на сообщение: ${preview}`}
      onPress={onPress}
      {...(onMenu && messagePressProps(onMenu, true))}
      style={[styles.quote, outgoing && styles.outgoing, author === null && styles.ofSystem]}
    >
      {Boolean(imageKey || imageUri) && (
        <Photo imageKey={imageKey || 'nature'} uri={imageUri} style={styles.thumbnail} />
      )}
      <View style={styles.texts}>
        {author !== null && (
          <Txt size={10} weight="semi" color="#D6A7B0" lines={1}>
            {author}
          </Txt>
        )}
        <Txt size={12} lines={2} style={styles.preview}>
          {preview}
        </Txt>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  quote: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingVertical: 6,
    paddingHorizontal: 9,
    borderRadius: 5,
    borderLeftWidth: 2,
    borderLeftColor: '#BA838D',
    backgroundColor: dialogueColors.partnerQuote,
  },
  outgoing: { backgroundColor: dialogueColors.mineQuote },
  ofSystem: { borderLeftColor: '#9B6D76' },
  thumbnail: { width: 34, height: 34, borderRadius: 6 },
  texts: { flexShrink: 1, minWidth: 0 },
  preview: { lineHeight: 17 },
});
