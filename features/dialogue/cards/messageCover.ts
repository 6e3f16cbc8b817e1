import { createContext, useContext, useEffect } from 'react';

/** By this, a part of a message tells the `MessageGesture` around it that it has opened a window, such as a photo. */
export const MessageCoverContext = createContext<(covered: boolean) => void>(() => {});

/**
 * For a part of a message that opens a window. On a phone, touches in that window also reach the message that has
 * mounted it. While `covered` is true, the message ignores them.
 */
export function useMessageCover(covered: boolean): void {
  const setCovered = useContext(MessageCoverContext);
  useEffect(() => {
    if (!covered) return;
    setCovered(true);
    return () => setCovered(false);
  }, [covered, setCovered]);
}
