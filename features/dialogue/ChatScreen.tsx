import { useState } from 'react';
import type { SharedValue } from 'react-native-reanimated';
import type { ChatReplyQuote } from '@/domain/records/dialogue';
import { useLatest } from '@/platform/useLatest';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { ChatBody, type ChatBodyProps } from './ChatBody';
import { SwipeBack } from './SwipeBack';

type Props = Omit<ChatBodyProps, 'memory' | 'replyDraft' | 'setReplyDraft'> & {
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

/** The device value with what is typed and not sent. */
const DRAFT_KEY = 'dialogue-draft';

type EntryProps = Props & Pick<ChatBodyProps, 'replyDraft' | 'setReplyDraft'>;

function ChatEntry({ offset, backRequest, onBackComplete, onPresentationReady, ...props }: EntryProps) {
  // A phone may end the application between two words.
  const { deviceValues } = useApp();
  const draft = useDeviceValue(deviceValues, DRAFT_KEY) ?? '';
  const setDraft = useLatest((text: string) => deviceValues.set(DRAFT_KEY, text || null));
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
      <ChatBody {...props} memory={{ draft, setDraft, setGestureEnabled }} />
    </SwipeBack>
  );
}
