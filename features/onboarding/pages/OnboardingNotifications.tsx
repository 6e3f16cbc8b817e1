/*
 * Shows the notification step and reports its outcome through `onDone`, whose argument says
 * whether notifications were granted. There are two paths through it. While `needsInstall` holds,
 * the button leads from the home screen instructions to a hint and then ends the step without
 * asking for permission. Otherwise the button asks through `useNotificationRequest` and ends the
 * step with the answer. `busy` comes from the parent and `asking` from the request, and either one
 * blocks both the button and going back.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { OnboardingNotificationsProps } from '@/features/onboarding/contract/pageProps';
import { onboardingProgress } from '@/features/onboarding/contract/steps';
import { HomeScreenInstructions } from '@/features/onboarding/homeScreen/HomeScreenInstructions';
import { useHomeScreenInstallation } from '@/features/onboarding/homeScreen/useHomeScreenInstallation';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { FooterNotice } from './FooterNotice';
import { OnboardingButton } from './OnboardingButton';
import { OnboardingPage } from './OnboardingPage';
import { useNotificationRequest } from './useNotificationRequest';

/** The last step, which asks for notifications. The person goes on whether they allow them or not. */
export function OnboardingNotifications({ busy, onDone, problem }: OnboardingNotificationsProps) {
  const installation = useHomeScreenInstallation();
  const { needsInstall } = installation;
  // Whether the instructions have been read. It matters only on the install path: the first press
  // sets it, the second calls `onDone(false)`, and going back clears it.
  const [instructed, setInstructed] = useState(false);
  const { result, message, asking, ask } = useNotificationRequest(busy, installation);
  const mounted = useRef(true);
  useEffect(() => {
    // Set here and not only in `useRef`, because React may run the cleanup and then this effect
    // again on the same ref, as Strict Mode does. The ref would otherwise stay false and `finish`
    // would never report.
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);

  const waits = busy || asking;
  const finish = async () => {
    // Somebody who has refused isn't asked again. A failure is worth another try.
    const answer = result === 'granted' || result === 'denied' ? result : await ask();
    // The page may have gone while `ask` was waiting, and then `onDone` must not be called. Any
    // answer but 'granted' counts as false.
    if (mounted.current) onDone(answer === 'granted');
  };
  const instructs = needsInstall && !instructed;
  const goOn = () => {
    if (instructs) setInstructed(true);
    else if (needsInstall) onDone(false);
    else void finish();
  };
  // The button shows this only at rest: `busy` takes precedence over `asking`, and both over the
  // title.
  const title = needsInstall ? 'Готово' : 'Включить уведомления';
  return (
    <OnboardingPage
      question={
        instructs
          ? 'Добавь Kerno на экран «Домой», чтобы мы всегда были рядом.'
          : 'Включите уведомления, чтобы видеть сообщения, приглашения на свидания и вопросы от партнёра.'
      }
      step={onboardingProgress('notifications')}
      onBack={() => {
        // The arrow and the browser's back both arrive here, so this check holds off both while an
        // answer or a save is pending.
        if (waits) return;
        if (instructed) setInstructed(false);
        else onDone(result === 'granted');
      }}
      footer={
        <>
          {Boolean(message || problem) && (
            <FooterNotice>
              {message !== '' && (
                <Txt role="alert" size={12} color={C.muted} style={styles.centred}>
                  {message}
                </Txt>
              )}
              {problem}
            </FooterNotice>
          )}
          <OnboardingButton
            title={busy ? 'Сохраняем…' : asking ? 'Ждём разрешение…' : title}
            disabled={waits}
            onPress={goOn}
          />
        </>
      }
    >
      <View style={styles.body}>
        {instructs ? <HomeScreenInstructions browser={installation.browser} /> : <ExampleNotice />}
        {instructed && (
          <Txt size={13} color={C.muted}>
            Для уведомлений открой Kerno с новой иконки на экране «Домой».
          </Txt>
        )}
      </View>
    </OnboardingPage>
  );
}

/**
 * A fixed sample of a notice. It takes no props, so it looks the same whatever the permission is.
 */
function ExampleNotice() {
  return (
    <View style={styles.notice}>
      <Icon name="image" size={32} color={C.muted} />
      <View style={styles.words}>
        <Txt weight="medium">Твой партнёр пишет</Txt>
        <Txt size={13} color={C.muted}>
          Не забудь, сегодня свидание-сюрприз в 20:00
        </Txt>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  centred: { textAlign: 'center' },
  body: { gap: 16, marginTop: 28 },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    padding: 16,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: 20,
    backgroundColor: C.card,
  },
  words: { flex: 1, gap: 2 },
});
