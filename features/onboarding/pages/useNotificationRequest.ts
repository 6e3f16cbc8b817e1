import { useContext, useEffect, useRef, useState } from 'react';
import { enableNotifications } from '@/cloud/notifications/deviceNotifications';
import { lifecycle } from '@/platform/lifecycle';
import { useLatest } from '@/platform/useLatest';
import { PagePresentationReady } from './PageTransition';

type Result = 'granted' | 'denied' | 'failed';

/**
 * Asks the system whether notices may show: once by itself, as soon as the page has come to rest, and whenever
 * `ask` is called. The system never sees two questions at once.
 *
 * @param busy now is no time for a question
 */
export function useNotificationRequest(busy: boolean) {
  const ready = useContext(PagePresentationReady);
  const [result, setResult] = useState<Result>();
  const [asking, setAsking] = useState(false);
  const running = useRef<Promise<Result>>(undefined);
  const askedByItself = useRef(false);

  const ask = () => {
    if (!running.current) running.current = request();
    return running.current;
  };
  async function request(): Promise<Result> {
    setAsking(true);
    setResult(undefined);
    const answer = await enableNotifications().catch(() => 'failed' as const);
    running.current = undefined;
    setResult(answer);
    setAsking(false);
    return answer;
  }
  const askLatest = useLatest(ask);

  useEffect(() => {
    if (!ready || busy || askedByItself.current) return;
    // The page should be on the screen before the system puts its question over it.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        if (lifecycle() !== 'active') return;
        askedByItself.current = true;
        askLatest();
      });
    });
    return () => cancelAnimationFrame(frame);
  }, [ready, busy, askLatest]);

  return { result, asking, ask };
}
