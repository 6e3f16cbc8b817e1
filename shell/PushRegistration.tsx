import { useEffect } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import {
  needsNotificationOffer,
  registerPush,
  watchPushToken,
} from '@/cloud/notifications/deviceNotifications';
import type { PushResult } from '@/cloud/notifications/pushRegistration';
import { watchLifecycle } from '@/platform/lifecycle';
import { useApp } from '@/store/storeContext';

/** Keeps this device registered for notices, tells the pair once that works, and offers them on a new phone. */
export function PushRegistration() {
  const { session, askNotifications } = useAccount();
  const userId = session?.user.id;
  const { state, dispatch } = useApp();
  const enabled = state.notificationsEnabled;

  useEffect(() => {
    if (!userId) return;
    let current = true;
    const tell = (result: PushResult) => {
      if (current && result === 'registered' && !enabled) dispatch({ type: 'NOTIFICATIONS', enabled: true });
    };
    const settle = async (result: PushResult) => {
      tell(result);
      if (result === 'denied' && (await needsNotificationOffer()) && current) askNotifications(true);
    };
    const register = () => {
      registerPush(userId)
        .then(settle)
        .catch(() => reportDiagnostic('push_registration_failed'));
    };
    const stopWatching = watchPushToken(userId, tell);
    register();
    const stopListening = watchLifecycle((state) => state === 'active' && register());
    return () => {
      current = false;
      stopWatching();
      stopListening();
    };
  }, [userId, enabled, dispatch, askNotifications]);
  return null;
}
