import { useState } from 'react';
import type { SharedValue } from 'react-native-reanimated';
import { useFocusReturn } from '@/platform/input/focusReturn';
import { ChatBody, type ChatBodyProps } from './ChatBody';
import { SwipeBack } from './SwipeBack';

type Props = Omit<ChatBodyProps, 'setGestureEnabled'> & {
  /** The horizontal position of the dialogue: 0 when it is in view, minus its width when it is out of sight. */
  offset: SharedValue<number>;
  /** Whenever this number changes, the dialogue slides away. */
  backRequest?: number;
  onBackComplete: () => void;
  staysFor?: () => boolean;
  onPresentationReady?: (ready: boolean) => void;
};

/** The dialogue of the two. It stays mounted while it is away, and so keeps what was being written. */
export function ChatScreen({
  offset,
  backRequest,
  onBackComplete,
  staysFor,
  onPresentationReady,
  ...props
}: Props) {
  const [gestureEnabled, setGestureEnabled] = useState(true);
  useFocusReturn(props.active);
  return (
    <SwipeBack
      visible={props.active}
      active={props.active && gestureEnabled}
      offset={offset}
      backRequest={backRequest}
      onBack={onBackComplete}
      staysFor={staysFor}
      onPresentationReady={onPresentationReady}
    >
      <ChatBody {...props} setGestureEnabled={setGestureEnabled} />
    </SwipeBack>
  );
}
