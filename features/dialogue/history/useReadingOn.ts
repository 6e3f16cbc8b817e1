import { type RefObject, useEffect, useRef } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { useLooking } from '@/platform/running/useLooking';
import { unreadMessages, versionsOf } from '@/store/dialogue/readMarks';
import { useApp } from '@/store/storeContext';
import type { ChatHistoryHandle } from './ChatHistory';

/** Without a movement for so long, the reader has stopped at something. */
const STOP = 300;

/**
 * Whoever comes down through several new messages has read those that were on the screen, and the way down counts the
 * others. With the newest in view all are read, which is up to `useDialogueUnread`.
 *
 * @returns to be called with every movement
 */
export function useReadingOn(list: RefObject<ChatHistoryHandle | null>, uncovered: boolean): () => void {
  const { state, dispatch } = useApp();
  const looking = useLooking();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const look = useLatest(() => {
    // Only the server knows how many there are between this page and the newest, and counts anew with the next one.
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
