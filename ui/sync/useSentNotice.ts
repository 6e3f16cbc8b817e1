import { useContext } from 'react';
import { useApp } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';
import type { NoticeAction } from '@/ui/notices/noticeQueue';
import { type Deed, fateOf, refusalOf } from './fate';
import { refusalNotice } from './refusal';
import { SyncContext, sentOnceConnected } from './syncContext';

/**
 * Gives a function that shows a notice about something that the person has just done: `sent`, or what has happened
 * instead. While the notice shows, its text is corrected: a phone often notices late that there is no connection.
 */
export function useSentNotice() {
  const { toast } = useApp();
  const notices = useContext(NoticeContext)?.queue;
  const source = useContext(SyncContext);

  return (deed: Deed, sent: string, action?: NoticeAction): void => {
    let isSaved = false;
    const wording = () => {
      const sync = source.get();
      const fate = fateOf(deed, sync);
      isSaved = fate === 'saved';
      if (fate === 'refused') return refusalNotice(refusalOf(deed, sync.items) ?? '');
      if (fate === 'waiting') return deed.waiting ?? sentOnceConnected;
      return (fate === 'overtaken' && deed.overtaken) || sent;
    };
    let told = wording();
    if (action) notices?.push(told, { action });
    else toast(told);
    const stop = source.subscribe(() => {
      // Once the server has the change, the notice stays as it is, whatever the partner then does with the record.
      if (isSaved) return stop();
      const before = told;
      told = wording();
      if (!notices?.reword(before, told)) stop();
    });
  };
}
