import { StyleSheet, View } from 'react-native';
import type { PairConnectionProps, PairScene } from '@/features/onboarding/contract/pageProps';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';
import { PageTransition } from '@/features/onboarding/pages/PageTransition';
import { PairBody } from './PairBody';
import { PairFooter } from './PairFooter';
import { RegistrationPage } from './RegistrationPage';
import { type Pairing, usePairing } from './usePairing';

const scenes: PairScene[] = ['choose', 'invite', 'join', 'preview'];

/** Where two people find each other: one sends an invitation, the other sees who it is from and accepts. */
export function PairConnection(props: PairConnectionProps) {
  const { progress, onContinue, problem } = props;
  const pairing = usePairing(props);
  const { scene, busy, back } = pairing;
  const footer = <PairFooter pairing={pairing} onContinue={onContinue} />;
  const body = <PairBody pairing={pairing} problem={problem} />;
  const [step = 0, total] = progress?.split('/').map(Number) ?? [];

  return (
    <View aria-busy={busy} style={styles.fill}>
      <PageTransition sceneKey={scene} order={scenes.indexOf(scene)}>
        {progress === undefined ? (
          <RegistrationPage {...titleOf(pairing)} onBack={back} footer={footer}>
            {body}
          </RegistrationPage>
        ) : (
          <OnboardingPage
            question={questionOf(pairing)}
            step={step}
            total={total}
            onBack={back}
            footer={footer}
          >
            {body}
          </OnboardingPage>
        )}
      </PageTransition>
    </View>
  );
}

const whoInvites = 'Это твой человек?';
const together = 'Теперь вы вместе';

function titleOf({ scene, connected }: Pairing): { title: string; subtitle?: string } {
  if (connected) return { title: together };
  if (scene === 'preview') return { title: whoInvites };
  return {
    title: 'Подключить партнёра',
    subtitle: 'Отправь своё приглашение или прими приглашение партнёра.',
  };
}

function questionOf({ scene, deferred, connected }: Pairing): string {
  if (connected) return together;
  if (scene === 'preview') return whoInvites;
  if (scene === 'choose') return 'Твой партнёр уже зарегистрирован в этом приложении?';
  if (scene === 'join') return 'Есть приглашение?';
  return deferred ? 'Пригласим твоего партнёра' : 'Ждём твоего партнёра.';
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
