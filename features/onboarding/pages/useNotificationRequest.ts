import { useContext, useEffect, useRef, useState } from 'react';
import { enableNotifications } from '@/cloud/notifications/deviceNotifications';
import type { HomeScreenInstallation } from '@/features/onboarding/homeScreen/homeScreenInstallation';
import { lifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { PagePresentationReady } from './PageTransition';

type Result = 'granted' | 'denied' | 'failed';

/** Whether the system may ask about notifications without a tap. On "web", only if opened by the home screen icon. */
export const canAutoRequestNotifications = (platform: string, installed: boolean): boolean =>
  platform !== 'web' || installed;

function messageOf(code: string): string {
  if (code === 'WEB_PUSH_INSTALL')
    return 'На iPhone добавь Kerno на экран «Домой», затем открой с новой иконки.';
  if (code === 'WEB_PUSH_DENIED') {
    return 'Уведомления не разрешены. Их можно включить для Kerno в настройках уведомлений устройства.';
  }
  return 'Не удалось включить уведомления. Попробуй ещё раз или пропусти этот шаг.';
}

/**
 * Has the system ask the person whether notifications may show: once by itself, as soon as the page has come to rest,
 * and whenever `ask` is called. A call while the system is asking waits for the same answer.
 *
 * @param busy while this is true, the system asks only if `ask` is called
 */
export function useNotificationRequest(busy: boolean, { ios, installed }: HomeScreenInstallation) {
  // Only browsers on iOS need a tap before they ask about notifications. All others are treated like an Android phone.
  const byItself = canAutoRequestNotifications(ios ? 'web' : 'android', installed);
  const ready = useContext(PagePresentationReady);
  const [result, setResult] = useState<Result>();
  const [message, setMessage] = useState('');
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
    setMessage('');
    const answer = await enableNotifications().catch((failure): Result => {
      const code = failure instanceof Error ? failure.message : '';
      setMessage(messageOf(code));
      return code === 'WEB_PUSH_DENIED' ? 'denied' : 'failed';
    });
    running.current = undefined;
    setResult(answer);
    setAsking(false);
    return answer;
  }
  const askLatest = useLatest(ask);

  useEffect(() => {
    if (!ready || busy || !byItself || askedByItself.current) return;
    // The page should be on the screen before the system puts its question over it.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => {
        if (lifecycle() !== 'active') return;
        askedByItself.current = true;
        askLatest();
      });
    });
    return () => cancelAnimationFrame(frame);
  }, [ready, busy, byItself, askLatest]);

  return { result, message, asking, ask };
}
