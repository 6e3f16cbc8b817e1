/*
 * Draws the writing area that is fixed to the bottom of the dialogue, with the answered message, a
 * link preview and the field with its buttons. The text, the quote and the voice state belong to
 * the parent: they come in as props, and changes go back through callbacks. The measured height
 * takes the same way, out through `onHeight` and back as `height`, which sizes the blurred edge.
 * Held here are the width the hint has been given and the hint itself. The first layout reports
 * that width, and the next render uses it to keep the hint, swap it or limit how far it is
 * enlarged.
 */
import { type ReactNode, type Ref, type RefObject, useState } from 'react';
import { StyleSheet, type TextInput, useWindowDimensions, View } from 'react-native';
import type { ChatReplyQuote } from '@/domain/records/dialogue';
import { LinkPreviews } from '@/features/space/links/LinkPreviews';
import { messageField } from '@/platform/input/messageField';
import { useLatest } from '@/platform/running/useLatest';
import { lineWidth } from '@/ui/activity/cardText';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { scrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { Icon } from '@/ui/icons/Icon';
import { KeyboardDock } from '@/ui/keyboard/KeyboardDock';
import { KeyboardLift } from '@/ui/keyboard/KeyboardLift';
import { CircleButton } from '@/ui/kit/CircleButton';
import { GlassInput } from '@/ui/kit/GlassInput';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C, text as textStyle } from '@/ui/tokens';
import { readFirst } from '@/ui/viewport/readFirst';
import { CHAT_TEXT_LINE_HEIGHT, CHAT_TEXT_SIZE } from './bubbles/messageLook';
import { QuoteCard } from './bubbles/QuoteCard';
import { ChatVoiceComposer } from './composer/ChatVoiceComposer';
import { ComposerButton } from './composer/ComposerButton';
import { ComposerPill } from './composer/ComposerPill';
import { isGentleHint, nextChatInputHint } from './composer/chatInputHints';
import { CHAT_COMPOSER_SIZE } from './composer/composerSizes';
import type { MessageExtras } from './useSending';

type Props = {
  input: Ref<TextInput>;
  /**
   * Drives the choice of a new hint and the link preview. The voice composer gets `free` instead.
   */
  active: boolean;
  /** The dialogue shows, and nothing is open over it. */
  free: boolean;
  /** One of the partners is in a low mood today, so the empty field doesn't suggest flirting. */
  gentle: boolean;
  /**
   * The field is controlled: it shows this value, and typing reaches it through `onText`.
   */
  text: string;
  onText: (text: string) => void;
  quote?: ChatReplyQuote;
  onQuote: (id: string) => void;
  onCancelReply: () => void;
  /**
   * Called without extras for the text in the field, and with a voice and an empty text for a
   * recording.
   */
  send: (extras?: MessageExtras) => void;
  onAttach: () => void;
  /**
   * While this is true, the link preview is left out.
   */
  voiceEngaged: boolean;
  onEngagedChange: (engaged: boolean) => void;
  sparkControl: ReactNode;
  /**
   * The height last passed to `onHeight`, handed back by the parent. The blurred edge is sized
   * from it.
   */
  height: number;
  /**
   * Heights of 0 are not reported, so the parent keeps the last real one.
   */
  onHeight: (height: number) => void;
  /** The space below the composer while the keyboard is closed. */
  closedBottom: number;
  /** The part of that space that isn't needed above an open keyboard. */
  liftInset: number;
  blurTarget: RefObject<View | null>;
};

/** Where one writes: the message that is being answered, the preview of a link, and the field with its buttons. */
export function ChatComposer({ input, blurTarget, ...props }: Props) {
  const { active, gentle, text, quote, send, onHeight } = props;
  // Infinite until the first layout, so no hint is refused for its width before the field has been
  // measured.
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY);
  // The size of the letters after the system's enlargement: a font scale of 2 doubles it.
  const letters = CHAT_TEXT_SIZE * useWindowDimensions().fontScale;
  // `lineWidth` is multiplied by the size of the letters, so it has to give a width for letters of
  // size 1. A hint that measures 8 that way takes 8 × 16 = 128 at a size of 16, and 256 when the
  // system doubles it.
  const fits = (hint: string) =>
    lineWidth(hint, 'manrope') * letters <= room && (!gentle || isGentleHint(hint));
  // `active` is kept beside the hint so that a render can tell that it has changed. The
  // initializer runs once per mount and asks without `fits`, because nothing has been measured
  // yet.
  const [opening, setOpening] = useState(() => ({ active, hint: nextChatInputHint() }));
  // State is set during the render here, which React allows as long as a condition ends it: the
  // repeated render finds both values equal. A new hint is chosen when the dialogue becomes
  // active. When it becomes inactive, the old one stays, so that the words don't change on the way
  // out.
  if (opening.active !== active) {
    setOpening({ active, hint: active ? nextChatInputHint(opening.hint, undefined, fits) : opening.hint });
  }
  // The hint was chosen before the layout told how wide the field is. If it doesn't fit, another one takes its place.
  const hint = fits(opening.hint) ? opening.hint : nextChatInputHint(opening.hint, 0, fits);
  // With a very large system font, even the shortest hint may be too long for the field. Then it is enlarged less.
  const growth = room / (lineWidth(hint, 'manrope') * CHAT_TEXT_SIZE);
  // The arrow function takes no argument, so whatever the field or the button passes to it can't
  // reach `send` as extras.
  const sendText = useLatest(() => send());

  // The hint is a text of its own over the field. Once something is written it becomes transparent
  // but stays mounted, so its width goes on being measured. It is hidden from screen readers,
  // which get the same words from the field's `accessibilityHint`. Its enlargement is limited by
  // `growth`: a hint 100 wide at normal size in a room of 160 may grow 1.6 times, even if the
  // system asks for 2. The limit never falls below 1, and before the first layout there is none.
  return (
    <KeyboardLift
      testID="dialogue-composer"
      bottomInset={props.liftInset}
      onLayout={({ nativeEvent: { layout } }) => layout.height > 0 && onHeight(layout.height)}
      style={styles.composer}
    >
      <ScrollEdge
        soft
        edge="bottom"
        testID="dialogue-bottom-blur"
        height={scrollEdgeHeight(props.height) + 18}
        blurTarget={blurTarget}
      />
      <KeyboardDock
        {...messageField.rowProps}
        preservePadding
        closedBottom={props.closedBottom}
        style={styles.dock}
      >
        {quote && (
          <Row style={styles.reply}>
            <Icon name="corner-up-left" size={18} color={C.orange} />
            <View style={styles.quote}>
              <QuoteCard quote={quote} onPress={() => props.onQuote(quote.id)} />
            </View>
            <CircleButton
              icon="x"
              size={36}
              label="Отменить ответ"
              background="transparent"
              onPress={props.onCancelReply}
            />
          </Row>
        )}
        {!props.voiceEngaged && <LinkPreviews text={active ? text : ''} limit={1} style={styles.preview} />}
        <ChatVoiceComposer
          active={props.free}
          hasText={text.trim() !== ''}
          onTextSend={sendText}
          onSend={(voice) => send({ voice, text: '' })}
          onEngagedChange={props.onEngagedChange}
        >
          {props.sparkControl}
          <ComposerButton icon="plus" label="Прикрепить к сообщению" onPress={props.onAttach} />
          <ComposerPill>
            <GlassInput
              {...messageField.props(sendText)}
              ref={input}
              multiline
              aria-label="Сообщение"
              accessibilityHint={hint}
              value={text}
              onChangeText={props.onText}
              style={[styles.field, messageField.style]}
            />
            <View
              aria-hidden
              onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}
              style={[styles.hint, text !== '' && styles.covered]}
            >
              <Txt
                size={CHAT_TEXT_SIZE}
                color={C.muted}
                lines={1}
                maxFontSizeMultiplier={Number.isFinite(growth) ? Math.max(1, growth) : undefined}
                style={styles.line}
              >
                {hint}
              </Txt>
            </View>
          </ComposerPill>
        </ChatVoiceComposer>
      </KeyboardDock>
    </KeyboardLift>
  );
}

/**
 * Used for the field's padding and for the edges of the hint alike. So the hint starts where typed
 * text starts, and its measured width is the width that a line of text has.
 */
const SIDES = 14;
/**
 * The field's vertical padding is what one line leaves of the composer's size, halved: with a size
 * of 44 and a line of 20 it would be 12 above and below. An empty field is therefore exactly as
 * high as the minimum. In `hint`, `left` and `right` have to follow the spread of `absoluteFill`,
 * or its zeros would win.
 */
const styles = StyleSheet.create({
  composer: { ...readFirst, position: 'absolute', right: 0, bottom: 0, zIndex: 2 },
  dock: { paddingTop: 4, paddingHorizontal: 10 },
  reply: { gap: 8, marginBottom: 4, paddingLeft: 13 },
  quote: { flex: 1, minWidth: 0 },
  preview: { marginBottom: 6 },
  field: {
    ...textStyle(CHAT_TEXT_SIZE, C.white),
    flex: 1,
    minWidth: 0,
    minHeight: CHAT_COMPOSER_SIZE,
    maxHeight: 100,
    paddingHorizontal: SIDES,
    paddingVertical: (CHAT_COMPOSER_SIZE - CHAT_TEXT_LINE_HEIGHT) / 2,
    lineHeight: CHAT_TEXT_LINE_HEIGHT,
    includeFontPadding: false,
  },
  hint: {
    ...StyleSheet.absoluteFill,
    left: SIDES,
    right: SIDES,
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  covered: { opacity: 0 },
  line: { lineHeight: CHAT_TEXT_LINE_HEIGHT },
});
