import { useContext } from 'react';
import { useApp } from '@/store/storeContext';
import { NoticeContext } from '@/ui/notices/noticeContext';
import type { NoticeAction } from '@/ui/notices/noticeQueue';
import { type Deed, fateOf, refusalOf } from './fate';
import { refusalNotice } from './refusal';
import { SyncContext, sentOnceConnected } from './syncContext';

/** For how many milliseconds a notice waits for the server's answer. Mostly that takes a fraction of a second. */
const PATIENCE = 2000;

/**
 * Gives a function that shows a notice about something that the person has just done: `sent`, or what has happened
 * instead. The notice comes once that is known, since a phone often notices late that there is no connection. If it takes
 * long, the notice comes before, and its text is corrected later.
 */
export function useSentNotice() {
  const { toast } = useApp();
  const notices = useContext(NoticeContext)?.queue;
  const source = useContext(SyncContext);

  return (deed: Deed, sent: string, action?: NoticeAction): void => {
    let told: string | undefined;
    const tell = (isLate = false) => {
      const sync = source.get();
      const fate = fateOf(deed, sync);
      if (fate === 'saving' && told === undefined && !isLate) return;
      let text = sent;
      if (fate === 'refused') text = refusalNotice(refusalOf(deed, sync.items) ?? '');
      else if (fate === 'waiting') text = deed.waiting ?? sentOnceConnected;
      else if (fate === 'saving') text = deed.waiting ?? sent;
      else if (fate === 'overtaken') text = deed.overtaken ?? sent;

      const isShown = told === undefined || notices?.reword(told, text);
      if (told === undefined && action) notices?.push(text, { action });
      else if (told === undefined) toast(text);
      told = text;
      // Once the server has the change, the notice stays as it is, whatever the partner then does with the record.
      if (fate === 'saved' || !isShown) end();
    };
    const stop = source.subscribe(() => tell());
    const timer = setTimeout(() => told === undefined && tell(true), PATIENCE);
    const end = () => {
      stop();
      clearTimeout(timer);
    };
    tell();
  };
}
