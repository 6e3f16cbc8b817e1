/*
 * Offers iOS browsers one of two steps. While the application must first be on the home screen,
 * the button opens the instructions, and otherwise it turns web notifications on.
 */
import { useState } from 'react';
import { HomeScreenInstallSheet } from '@/features/onboarding/homeScreen/HomeScreenInstallSheet';
import { useHomeScreenInstallation } from '@/features/onboarding/homeScreen/useHomeScreenInstallation';
import { Button } from '@/ui/kit/Button';
import { PushButton } from './PushButton';
import { enableWebPush } from './pushDelivery';
import { webProblems } from './pushProblems';
import { usePushAttempt } from './usePushAttempt';

export function WebPushSettings() {
  const { needsInstall, browser } = useHomeScreenInstallation();
  const [instructing, setInstructing] = useState(false);
  const attempt = usePushAttempt(enableWebPush, webProblems);
  // This return has to stay below all the hooks, since `needsInstall` may change between renders
  // and React needs the same hooks each time.
  if (!needsInstall) return <PushButton title="Включить уведомления" attempt={attempt} />;
  return (
    <>
      <Button
        variant="secondary"
        icon="plus-square"
        title="Добавить иконку «Домой»"
        onPress={() => setInstructing(true)}
      />
      <HomeScreenInstallSheet visible={instructing} browser={browser} onClose={() => setInstructing(false)} />
    </>
  );
}
