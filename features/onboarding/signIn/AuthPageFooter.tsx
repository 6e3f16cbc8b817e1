/*
 * Draws the lower part of a sign-in page: messages on top, and below them the controls that
 * `Controls` picks by `shownPage`. Whether a button can be pressed is decided in `auth`, by flags
 * such as `canSignIn` and `canReset`, and the buttons call the same functions as the keyboard's
 * submit key in `AuthPageBody`. So a rule about when a request may be sent belongs in `auth`, not
 * here.
 */
import { StyleSheet, View } from 'react-native';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { AuthErrorNotice } from './AuthErrorNotice';
import { TextLink } from './TextLink';
import type { AuthPages } from './useAuthPages';

type Props = {
  auth: AuthPages;
  /** Shown above the buttons as long as the page has no error of its own. */
  notice?: string;
  /** Switches between signing in and creating an account. */
  onToggle: () => void;
  /** Called with the height of the messages above the buttons. */
  onMessageHeight: (height: number) => void;
};

/** The messages about the last attempt, and the buttons. */
export function AuthPageFooter({ auth, notice, onToggle, onMessageHeight }: Props) {
  // The view around the messages stays mounted when there are none, so `onMessageHeight` also
  // hears when they disappear.
  return (
    <View style={styles.footer}>
      <View onLayout={({ nativeEvent }) => onMessageHeight(nativeEvent.layout.height)}>
        <AuthErrorNotice message={auth.error || notice} />
        {auth.info ? (
          <Txt role="status" size={13} color={C.muted} style={styles.info}>
            {auth.info}
          </Txt>
        ) : null}
      </View>
      <View style={styles.controls}>
        <Controls auth={auth} onToggle={onToggle} />
      </View>
    </View>
  );
}

function Controls({ auth, onToggle }: Pick<Props, 'auth' | 'onToggle'>) {
  switch (auth.shownPage) {
    case 'choice':
      return <Toggle auth={auth} onToggle={onToggle} />;
    case 'email': {
      // The busy title takes precedence over both of these.
      const title = auth.shownLogin ? 'Войти' : 'Продолжить';
      return (
        <OnboardingButton
          title={auth.busy ? 'Загружаем…' : title}
          onPress={auth.signInWithEmail}
          disabled={!auth.canSignIn}
        />
      );
    }
    case 'recovery':
      return (
        <OnboardingButton
          title="Восстановить пароль"
          onPress={auth.requestRecovery}
          disabled={!auth.canRequestRecovery}
        />
      );
    // Both pages with a code offer to send it again.
    case 'signup-code':
      return (
        <>
          <OnboardingButton
            title="Подтвердить email"
            onPress={auth.confirmEmail}
            disabled={!auth.canConfirm}
          />
          <ResendButton auth={auth} />
        </>
      );
    case 'reset-password':
      return (
        <>
          <OnboardingButton title="Сохранить пароль" onPress={auth.resetPassword} disabled={!auth.canReset} />
          <ResendButton auth={auth} />
        </>
      );
  }
}

function Toggle({ auth, onToggle }: Pick<Props, 'auth' | 'onToggle'>) {
  const words = auth.shownLogin
    ? { question: 'Нет аккаунта?', title: 'Начать' }
    : { question: 'Уже есть аккаунт?', title: 'Войти' };
  return <TextLink {...words} onPress={onToggle} disabled={auth.busy} style={styles.toggle} />;
}

/**
 * While `resendIn` is above 0 the title counts down, for example "Отправить ещё раз · 12 с" for
 * 12. Whether the button works depends on `canResend`, not on the number shown.
 */
function ResendButton({ auth }: { auth: AuthPages }) {
  const { resendIn } = auth;
  return (
    <OnboardingButton
      variant="ghost"
      title={resendIn > 0 ? `Отправить ещё раз · ${resendIn} с` : 'Отправить код ещё раз'}
      onPress={auth.resendCode}
      disabled={!auth.canResend}
    />
  );
}

/**
 * The content sits at the bottom of the footer. A page with just the short link still takes a
 * height of 52.
 */
const styles = StyleSheet.create({
  footer: { minHeight: 52, justifyContent: 'flex-end' },
  info: { marginBottom: 12, textAlign: 'center' },
  controls: { gap: 8 },
  toggle: { alignSelf: 'center' },
});
