import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { notificationsOffered } from '@/cloud/notifications/deviceNotifications';
import { HomeScreenInstallSheet } from '@/features/onboarding/homeScreen/HomeScreenInstallSheet';
import { useHomeScreenInstallation } from '@/features/onboarding/homeScreen/useHomeScreenInstallation';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { usePromptPresentationReady } from '@/ui/viewport/presentationGate';
import { ProblemLine } from './ProblemLine';
import { enableFromPrompt } from './pushDelivery';
import { promptProblems } from './pushProblems';
import { usePushAttempt } from './usePushAttempt';

/**
 * Offers to turn notifications on, as soon as nothing else is open: to somebody who now waits for an answer of their
 * partner, and to somebody who has signed in on a new phone.
 */
export function NotificationPrompt() {
  const { notificationPrompt, finishNotifications } = useAccount();
  const close = () => {
    void notificationsOffered();
    finishNotifications().catch(() => {});
  };
  return notificationPrompt && <Offer onClose={close} />;
}

function Offer({ onClose }: { onClose: () => void }) {
  const { needsInstall, browser } = useHomeScreenInstallation();
  const { busy, problem, start } = usePushAttempt(enableFromPrompt, promptProblems);
  const sheet = useRef<SheetCloseHandle>(null);
  // The sheet is only visible while no other window blocks prompts. If it blocked them itself, it would close again.
  const shown = { visible: usePromptPresentationReady(), blocksPrompts: false, onClose };
  if (needsInstall) return <HomeScreenInstallSheet {...shown} browser={browser} />;
  return (
    <Sheet {...shown} title="Включи уведомления" closeHandle={sheet}>
      <Txt size={15} color={C.muted}>
        Чтобы не пропустить ответ партнёра
      </Txt>
      <View style={styles.answers}>
        <Button
          prominent
          title={busy ? 'Подключаем…' : 'Включить уведомления'}
          disabled={busy}
          onPress={start}
        />
        <Button
          prominent
          variant="ghost"
          title="Пока пропустить"
          disabled={busy}
          onPress={() => sheet.current?.dismiss()}
        />
        <ProblemLine text={problem} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ answers: { gap: 8, marginTop: 24 } });
