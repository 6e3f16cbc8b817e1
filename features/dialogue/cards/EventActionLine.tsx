import { Text } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageText } from '@/features/dialogue/bubbles/MessageText';
import { InlineIcon } from '@/ui/icons/Icon';
import { C } from '@/ui/tokens';

type Props = { message: ChatMessage; prefix?: string; action: string };

/** The last line of a card: how things stand, and what a press will do. */
export function EventActionLine({ message, prefix = '', action }: Props) {
  return (
    <MessageText text={prefix + action} message={message} color={C.muted}>
      {prefix}
      <Text style={{ color: C.ink }}>{action} </Text>
      <Text aria-hidden style={{ fontSize: 12 }}>
        <InlineIcon name="arrow-up-right" color={C.ink} />
      </Text>
    </MessageText>
  );
}
