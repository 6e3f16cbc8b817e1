import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { spokenAmounts } from '@/ui/kit/amounts';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { MessageStamp } from './MessageStamp';
import { CHAT_TEXT_LINE_HEIGHT, CHAT_TEXT_SIZE } from './messageLook';
import { useDelivery } from './useDelivery';

/** How wide the time, an icon and the marks of unsent messages are, in blanks. "refused" also shows words. */
const TIME = 20;
const ICON = 9;
const markWidths = { refused: 50, offline: ICON, slow: ICON };

type Props = {
  text: string;
  message: ChatMessage;
  color?: string;
  /** Shown in place of `text`, which then only a screen reader reads. */
  children?: ReactNode;
  size?: number;
  lineHeight?: number;
};

/** Hebrew, Arabic and the like. Their lines begin at the right, where the time is, so the time gets its own line. */
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;

/** A text with the message's time at the end of its last line. Blanks at the end of the text keep that place free. */
export function MessageText({
  text,
  message,
  color = C.ink,
  children,
  size = CHAT_TEXT_SIZE,
  lineHeight = CHAT_TEXT_LINE_HEIGHT,
}: Props) {
  const delivery = useDelivery(message.id);
  const marks = (message.pinnedAt === undefined ? 0 : ICON) + (delivery ? markWidths[delivery.state] : 0);
  const blanks = '\u00a0'.repeat(TIME + marks);
  return (
    <View>
      <Txt aria-label={spokenAmounts(text)} size={size} color={color} style={{ lineHeight }}>
        {children ?? text}
        <Text aria-hidden style={styles.blanks}>
          {RIGHT_TO_LEFT.test(text) ? `\n${blanks}` : blanks}
        </Text>
      </Txt>
      <View style={styles.stamp}>
        <MessageStamp message={message} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  blanks: { fontSize: 9, lineHeight: 12 },
  stamp: { position: 'absolute', right: 0, bottom: 2, pointerEvents: 'none' },
});
