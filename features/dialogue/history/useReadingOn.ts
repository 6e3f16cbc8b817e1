import { type RefObject, useEffect, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { useLooking } from '@/platform/running/useLooking';
import { unreadMessages, versionsOf } from '@/store/dialogue/readMarks';
import { useApp } from '@/store/storeContext';
import type { ChatHistoryHandle } from './ChatHistory';

/** After so many milliseconds without scrolling, the messages on the screen count as read. */
const STOP = 300;

/**
 * While the reader scrolls down through several new messages, marks those as read that were on the screen. The button
 * to the newest message then counts only the others. Once the newest is in view, `useDialogueUnread` marks all as read.
 *
 * @returns a function to call whenever the list scrolls
 */
export function useReadingOn(list: RefObject<ChatHistoryHandle | null>, uncovered: boolean): () => void {
  const { state, dispatch } = useApp();
  const looking = useLooking();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const look = useLatest(() => {
    // `outsideUnread` is how many unread messages aren't loaded. "CHAT_READ" would set it to 0, though they are unread.
    if (!uncovered || !looking || state.chatPage?.outsideUnread) return;
    const unread = unreadMessages(state);
    const last = unread.findLastIndex(({ id }) => list.current?.hasReached(id));
    if (last < 0) return;
    const versions = versionsOf(unread.slice(0, last + 1));
    dispatch({ type: 'CHAT_READ', person: state.activePerson, versions });
  });
  useEffect(() => () => clearTimeout(timer.current), []);
  return () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(look, STOP);
  };
}
