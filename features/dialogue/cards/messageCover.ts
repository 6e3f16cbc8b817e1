import { createContext, useContext, useEffect } from 'react';

/** Tells the gestures of a row whether a window of its own lies over it. */
export const MessageCoverContext = createContext<(covered: boolean) => void>(() => {});

/** On a phone the touches in a window travel up to whoever has mounted it, and would swipe the message below. */
export function useMessageCover(covered: boolean): void {
  const setCovered = useContext(MessageCoverContext);
  useEffect(() => {
    if (!covered) return;
    setCovered(true);
    return () => setCovered(false);
  }, [covered, setCovered]);
}
