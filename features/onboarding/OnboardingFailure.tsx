/*
 * Full pages for the cases in which the onboarding can't go on, each with a button that tries
 * again. They keep no state of their own: messages and busy flags come from `state`, and a press
 * only calls a method of `flow`. Only the page about the profile also offers a way out, since
 * somebody is signed in there and can leave that account.
 */
import { StyleSheet, View } from 'react-native';
import { ConnectionMark } from '@/ui/brand/ConnectionMark';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { OnboardingController } from './flow/onboardingController';
import type { OnboardingState } from './flow/onboardingState';
import { OnboardingButton } from './pages/OnboardingButton';
import { RegistrationFrame } from './pages/RegistrationFrame';
import { AuthErrorNotice } from './signIn/AuthErrorNotice';

type Props = { flow: OnboardingController; state: OnboardingState };

/** Shown when the person's step and answers couldn't be restored from the device. */
export function RestoreFailure({ flow, state }: Props) {
  // The message has a field of its own, `restoreMessage`, while the other two pages show the
  // account's error.
  return (
    <RegistrationFrame bottom footer={<OnboardingButton title="Повторить" onPress={flow.restoreAgain} />}>
      <View style={styles.centred}>
        <AuthErrorNotice message={state.restoreMessage} />
      </View>
    </RegistrationFrame>
  );
}

/** Shown when the application can't find out who is signed in. */
export function AccountFailure({ flow, state }: Props) {
  const footer = (
    <>
      <AuthErrorNotice message={state.account.error} />
      <OnboardingButton title="Повторить" onPress={flow.connectAgain} />
    </>
  );
  // Without `whole` the view would be only as tall as the mark, and `centred` would have no height
  // to centre it in.
  return (
    <RegistrationFrame footer={footer}>
      <View style={[styles.centred, styles.whole]}>
        <ConnectionMark size={70} />
      </View>
    </RegistrationFrame>
  );
}

/** Shown when somebody is signed in, but their profile couldn't be loaded. */
export function ProfileFailure({ flow, state }: Props) {
  // During a new attempt `reloading` hides the error of the last one. `flow.leave` doesn't sign
  // out yet: it sets `leaving`, and the sheet that then asks is drawn beside this page by
  // `CloudOnboardingController`.
  const { reloading, busy, account } = state;
  const footer = (
    <>
      {!reloading && <AuthErrorNotice message={account.error} />}
      <OnboardingButton title="Повторить" onPress={flow.loadProfileAgain} />
      <OnboardingButton variant="ghost" title="Другой способ входа" onPress={flow.leave} />
    </>
  );
  return (
    <LoadingOverlay visible={reloading || busy}>
      <RegistrationFrame bottom footer={footer}>
        <Txt role="heading" size={26} weight="serif">
          Не удалось открыть профиль
        </Txt>
        <Txt color={C.muted} style={styles.text}>
          Попробуй загрузить данные ещё раз, чтобы продолжить знакомство.
        </Txt>
      </RegistrationFrame>
    </LoadingOverlay>
  );
}

const styles = StyleSheet.create({
  centred: { alignItems: 'center', justifyContent: 'center' },
  whole: { flex: 1 },
  text: { marginTop: 10 },
});
