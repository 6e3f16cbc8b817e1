import { useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import type { OnboardingNotificationsProps } from '@/features/onboarding/contract/pageProps';
import { onboardingProgress } from '@/features/onboarding/contract/steps';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { centredText } from './centredText';
import { FooterNotice } from './FooterNotice';
import { OnboardingButton } from './OnboardingButton';
import { OnboardingPage } from './OnboardingPage';
import { useNotificationRequest } from './useNotificationRequest';

/** The last step. It ends with whatever the system has answered. */
export function OnboardingNotifications({ busy, onDone, problem }: OnboardingNotificationsProps) {
  const { result, asking, ask } = useNotificationRequest(busy);
  const mounted = useRef(true);
  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);

  const waits = busy || asking;
  const finish = async () => {
    // Somebody who has refused isn't asked again. A failure is worth another try.
    const answer = result === 'granted' || result === 'denied' ? result : await ask();
    if (mounted.current) onDone(answer === 'granted');
  };
  return (
    <OnboardingPage
      question="Включите уведомления, чтобы видеть сообщения, приглашения на свидания и вопросы от партнёра."
      step={onboardingProgress('notifications')}
      onBack={() => {
        if (!waits) onDone(result === 'granted');
      }}
      footer={
        <>
          {(result === 'failed' || problem) && (
            <FooterNotice>
              {result === 'failed' && (
                <Txt role="alert" size={12} color={C.muted} textBreakStrategy="balanced" style={centredText}>
                  Не удалось включить уведомления. Попробуй ещё раз или пропусти этот шаг.
                </Txt>
              )}
              {problem}
            </FooterNotice>
          )}
          <OnboardingButton
            title={busy ? 'Сохраняем…' : asking ? 'Ждём разрешение…' : 'Включить уведомления'}
            disabled={waits}
            onPress={finish}
          />
        </>
      }
    >
      <View style={styles.notice}>
        <Icon name="image" size={32} color={C.muted} />
        <View style={styles.words}>
          <Txt weight="medium">Твой партнёр пишет</Txt>
          <Txt size={13} color={C.muted}>
            Не забудь, сегодня свидание-сюрприз в 20:00
          </Txt>
        </View>
      </View>
    </OnboardingPage>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    marginTop: 28,
    padding: 16,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: 20,
    backgroundColor: C.card,
  },
  words: { flex: 1, gap: 2 },
});
