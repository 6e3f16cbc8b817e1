import { useEffect } from 'react';
import { clearMessageNotices, holdBackMessageNotices } from '@/cloud/notifications/deviceNotifications';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { useLooking } from '@/platform/running/useLooking';
import { chatReadVersions, unreadChatCount } from '@/store/dialogue/readMarks';
import { useApp } from '@/store/storeContext';

/**
 * How many messages the person hasn't seen. While the newest ones are in sight and somebody looks at the screen, it
 * marks all of them as read.
 */
export function useDialogueUnread(inSight: boolean): number {
  const { state } = useApp();
  const { activePerson, chatPage, messages } = state;
  const looking = useLooking();

  const unread = state.hydrated ? unreadChatCount(state) : 0;
  const versions = inSight && looking && unread > 0 ? chatReadVersions(state) : undefined;
  useAutomaticAction(
    versions && { type: 'CHAT_READ', person: activePerson, through: chatPage?.revision, versions },
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message may have brought a notice.
  useEffect(() => {
    if (inSight && looking) clearMessageNotices().catch(() => {});
  }, [inSight, looking, messages.length]);
  useEffect(() => (inSight && looking ? holdBackMessageNotices() : undefined), [inSight, looking]);
  // The messages that are being marked as read now don't count, so that their number doesn't appear for a moment.
  return inSight && looking ? 0 : unread;
}
