import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { C, CONTROL } from '@/ui/tokens';
import type { Pairing } from './usePairing';

type Props = { pairing: Pairing; onContinue: () => void };

export function PairFooter({ pairing, onContinue }: Props) {
  return (
    <>
      {pairing.scene === 'invite' && !pairing.deferred && <InviteButton pairing={pairing} />}
      <Ways pairing={pairing} onContinue={onContinue} />
    </>
  );
}

function InviteButton({ pairing }: { pairing: Pairing }) {
  const { invitation, expired, busy, invite, share } = pairing;
  const open = invitation && !expired ? invitation : undefined;
  const title = open ? 'Поделиться приглашением' : 'Получить код приглашения';
  return (
    <OnboardingButton
      variant="secondary"
      icon={expired ? undefined : 'share-2'}
      title={busy ? 'Готовим…' : title}
      disabled={busy}
      onPress={() => (open ? share(open) : invite())}
    />
  );
}

/** The buttons that lead on from the current scene. */
function Ways({ pairing, onContinue }: Props): ReactNode {
  const { scene, choice, code, busy, isStep } = pairing;
  const continues = (title: string) => (
    <OnboardingButton title={title} disabled={busy} onPress={onContinue} />
  );
  if (pairing.connected) return continues('Продолжить');

  const nothingTyped = !code.trim();
  switch (scene) {
    case 'choose': {
      const joins = choice === 'join';
      const title = joins ? 'Проверить приглашение' : 'Пригласить партнёра';
      return (
        <>
          {!joins && (
            <View style={styles.backed}>
              <OnboardingButton variant="ghost" title="Приглашу позже" disabled={busy} onPress={onContinue} />
            </View>
          )}
          <OnboardingButton
            title={busy ? 'Готовим…' : title}
            disabled={busy || !choice || (joins && nothingTyped)}
            onPress={joins ? pairing.lookUp : pairing.invite}
          />
        </>
      );
    }
    case 'join': {
      const title = pairing.deferred ? 'Продолжить' : 'Проверить приглашение';
      return (
        <>
          <OnboardingButton
            title={busy ? 'Проверяем…' : title}
            disabled={busy || nothingTyped}
            onPress={pairing.lookUp}
          />
          {isStep && <OnboardingButton variant="ghost" title="Пока пропустить" onPress={onContinue} />}
        </>
      );
    }
    case 'preview':
      return (
        <>
          <OnboardingButton
            title={busy ? 'Подключаем…' : 'Подключиться'}
            disabled={busy}
            onPress={pairing.accept}
          />
          <OnboardingButton
            variant="ghost"
            title="Другой код"
            disabled={busy}
            onPress={pairing.tryAnotherCode}
          />
        </>
      );
    case 'invite':
      return continues(isStep ? 'Продолжить' : 'Готово');
  }
}

const styles = StyleSheet.create({
  // The choices may scroll beneath this button, which is transparent. On a background its title stays readable.
  backed: { marginBottom: -8, paddingBottom: 8, borderRadius: CONTROL.radius, backgroundColor: C.paper },
});
