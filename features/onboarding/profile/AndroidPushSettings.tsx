/*
 * Lets the person allow notifications on this device through `enableFromSettings`, with failures
 * worded by `settingsProblems`. The link to the system settings appears only after an attempt has
 * ended in `PUSH_DENIED`, and only where `openSystemSettings` exists. If opening them fails,
 * nothing is reported.
 */
import { openSystemSettings } from '@/platform/outside/systemSettings';
import { Button } from '@/ui/kit/Button';
import { PushButton } from './PushButton';
import { enableFromSettings } from './pushDelivery';
import { settingsProblems } from './pushProblems';
import { usePushAttempt } from './usePushAttempt';

/** @param enabled whether notifications are already turned on in the pair's state */
export function AndroidPushSettings({ enabled }: { enabled: boolean }) {
  const attempt = usePushAttempt((account) => enableFromSettings(account, enabled), settingsProblems);
  return (
    <>
      <PushButton title="Разрешить уведомления на устройстве" attempt={attempt} />
      {attempt.code === 'PUSH_DENIED' && openSystemSettings && (
        <Button
          variant="ghost"
          title="Открыть настройки уведомлений"
          onPress={() => openSystemSettings?.().catch(() => {})}
        />
      )}
    </>
  );
}
