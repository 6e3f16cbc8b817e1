import { useState } from 'react';
import type { SharedValue } from 'react-native-reanimated';
import type { ChatReplyQuote } from '@/domain/records/dialogue';
import { ChatBody, type ChatBodyProps } from './ChatBody';
import { SwipeBack } from './SwipeBack';

type Props = Omit<ChatBodyProps, 'setGestureEnabled' | 'replyDraft' | 'setReplyDraft'> & {
  /** Where the dialogue lies: 0 when it is in, minus its width when it is out. */
  offset: SharedValue<number>;
  /** Every other number asks the dialogue to leave. */
  backRequest?: number;
  /** It has left. */
  onBackComplete: () => void;
  onPresentationReady?: (ready: boolean) => void;
};

/** The dialogue of the two. It stays mounted while it is away, and so keeps what was being written. */
export function ChatScreen(props: Props) {
  const [replyDraft, setReplyDraft] = useState<ChatReplyQuote>();
  return <ChatEntry {...props} replyDraft={replyDraft} setReplyDraft={setReplyDraft} />;
}

type EntryProps = Props & Pick<ChatBodyProps, 'replyDraft' | 'setReplyDraft'>;

function ChatEntry({ offset, backRequest, onBackComplete, onPresentationReady, ...props }: EntryProps) {
  const [gestureEnabled, setGestureEnabled] = useState(true);
  return (
    <SwipeBack
      visible={props.active}
      active={props.active && gestureEnabled}
      offset={offset}
      backRequest={backRequest}
      onBack={onBackComplete}
      onPresentationReady={onPresentationReady}
    >
      <ChatBody {...props} setGestureEnabled={setGestureEnabled} />
    </SwipeBack>
  );
}
