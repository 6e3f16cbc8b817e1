import { useContext } from 'react';
import { useApp } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';
import type { NoticeAction } from '@/ui/notices/noticeQueue';
import { fateOf, refusalOf, sending } from './fate';
import { refusalNotice } from './refusal';
import { SyncContext, sentOnceConnected } from './syncContext';

/**
 * Says that a message was sent, and nothing else than what has become of it: while the notice stands it follows the message, since
 * a phone often notices only then that there is no connection.
 */
export function useSentNotice() {
  const { toast } = useApp();
  const notices = useContext(NoticeContext)?.queue;
  const source = useContext(SyncContext);

  return (messageId: string, sent: string, action?: NoticeAction): void => {
    const deed = sending(messageId);
    const wording = () => {
      const sync = source.get();
      const fate = fateOf(deed, sync);
      if (fate === 'refused') return refusalNotice(refusalOf(deed, sync.items) ?? '');
      return fate === 'waiting' ? sentOnceConnected : sent;
    };
    let told = wording();
    if (action) notices?.push(told, { action });
    else toast(told);
    const stop = source.subscribe(() => {
      const stands = notices && [notices.snapshot(), ...notices.pending()].some((each) => each?.key === told);
      if (!stands) return stop();
      const before = told;
      told = wording();
      if (told !== before) notices.reword(before, told);
    });
  };
}
