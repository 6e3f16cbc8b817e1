import { useEffect } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import { registerPush, watchPushToken } from '@/cloud/notifications/deviceNotifications';
import type { PushResult } from '@/cloud/notifications/pushRegistration';
import { watchLifecycle } from '@/platform/lifecycle';
import { useApp } from '@/store/storeContext';

/** Keeps this device registered for notices, and tells the pair once that works. */
export function PushRegistration() {
  const userId = useAccount().session?.user.id;
  const { state, dispatch } = useApp();
  const enabled = state.notificationsEnabled;

  useEffect(() => {
    if (!userId) return;
    let current = true;
    const tell = (result: PushResult) => {
      if (current && result === 'registered' && !enabled) dispatch({ type: 'NOTIFICATIONS', enabled: true });
    };
    const register = () => {
      registerPush(userId).then(tell, () => reportDiagnostic('push_registration_failed'));
    };
    const stopWatching = watchPushToken(userId, tell);
    register();
    const stopListening = watchLifecycle((state) => state === 'active' && register());
    return () => {
      current = false;
      stopWatching();
      stopListening();
    };
  }, [userId, enabled, dispatch]);
  return null;
}
