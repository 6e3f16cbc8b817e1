/*
 * Draws nothing and works through effects for the signed-in user. Registration runs on mount and
 * again whenever the app becomes active, so a permission changed in the meantime can be noticed. A
 * `registered` result ends in an action for the pair's state; a `denied` one can lead to the
 * offer.
 */
import { useEffect, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import {
  needsNotificationOffer,
  registerPush,
  watchPushToken,
} from '@/cloud/notifications/deviceNotifications';
import type { PushResult } from '@/cloud/notifications/pushRegistration';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useApp } from '@/store/storeContext';

/**
 * Keeps this device registered for notices. Once it is, the pair's state gets `notificationsEnabled`. On a new phone,
 * the person is asked whether they want notices.
 */
export function PushRegistration() {
  const { session, askNotifications } = useAccount();
  const userId = session?.user.id;
  const { notificationsEnabled } = useApp().state;
  const [registered, setRegistered] = useState(false);
  // Undefined once the state has the flag, so the action isn't repeated after that.
  useAutomaticAction(
    registered && !notificationsEnabled ? { type: 'NOTIFICATIONS', enabled: true } : undefined,
  );

  useEffect(() => {
    if (!userId) return;
    // Cleared by the cleanup, so answers that arrive after a sign-out or a change of user have no
    // effect.
    let current = true;
    const tell = (result: PushResult) => {
      if (current && result === 'registered') setRegistered(true);
    };
    const settle = async (result: PushResult) => {
      tell(result);
      // `current` is read after the wait, since the user may have changed during it.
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
  }, [userId, askNotifications]);
  return null;
}
