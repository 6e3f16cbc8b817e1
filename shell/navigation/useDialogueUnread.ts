import { useEffect } from 'react';
import { clearMessageNotices, holdBackMessageNotices } from '@/cloud/notifications/deviceNotifications';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { useLooking } from '@/platform/useLooking';
import { chatReadVersions, unreadChatCount } from '@/store/dialogue/readMarks';
import { useApp } from '@/store/storeContext';

/**
 * How many messages the person has not seen. While nothing covers the dialogue, and somebody looks, all are seen.
 */
export function useDialogueUnread(uncovered: boolean): number {
  const { state } = useApp();
  const { activePerson, chatPage, messages } = state;
  const looking = useLooking();

  const unread = state.hydrated ? unreadChatCount(state) : 0;
  const versions = uncovered && looking && unread > 0 ? chatReadVersions(state) : undefined;
  useAutomaticAction(
    versions && { type: 'CHAT_READ', person: activePerson, through: chatPage?.revision, versions },
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message may have brought a notice.
  useEffect(() => {
    if (uncovered && looking) clearMessageNotices().catch(() => {});
  }, [uncovered, looking, messages.length]);
  useEffect(() => (uncovered && looking ? holdBackMessageNotices() : undefined), [uncovered, looking]);
  // They will be marked at once: the bar need not be drawn for them, and then again.
  return uncovered && looking ? 0 : unread;
}
