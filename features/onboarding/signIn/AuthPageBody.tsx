/*
 * Draws the upper part of a sign-in page: the words from `wordsOf` and the inputs or choices from
 * `Fields`. Both switch on `shownPage`, so they change together. The typed values, the busy state
 * and the requests belong to `auth`; the components here pass its functions on and keep nothing
 * but refs for moving the focus. The buttons that submit are in `AuthPageFooter`, which works on
 * the same `auth`.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import type { AuthScreensProps } from '@/features/onboarding/contract/pageProps';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { AddressField } from './AddressField';
import { AuthProviderButton } from './AuthProviderButton';
import { CodeField } from './CodeField';
import { HeartPicture } from './HeartPicture';
import { PasswordField } from './PasswordField';
import { ProviderMark } from './ProviderMark';
import { TelegramConnectButton } from './TelegramConnectButton';
import { TextLink } from './TextLink';
import type { AuthPages } from './useAuthPages';

type Props = {
  auth: AuthPages;
  onTelegramSession: AuthScreensProps['onTelegramSession'];
};

/** The title of a sign-in page, and the fields or the choices below it. */
export function AuthPageBody({ auth, onTelegramSession, minHeight }: Props & { minHeight: number }) {
  const { title, subtitle } = wordsOf(auth);
  return (
    <>
      {auth.shownPage === 'choice' && <HeartPicture pose="hand" />}
      <View style={{ minHeight }}>
        <Txt role="heading" size={28} weight="serif" maxFontSizeMultiplier={GROWTH.panel}>
          {title}
        </Txt>
        {subtitle && (
          <Txt color={C.muted} style={styles.subtitle}>
            {subtitle}
          </Txt>
        )}
        <View style={styles.body}>
          <Fields auth={auth} onTelegramSession={onTelegramSession} />
        </View>
      </View>
    </>
  );
}

/**
 * The switch has no default. The declared return type makes a page without words a type error.
 */
function wordsOf({ shownPage, shownLogin, email, passwordChosen }: AuthPages): {
  title: string;
  subtitle?: string;
} {
  // Trimmed for the sentences below only; the field keeps what the person typed.
  const address = email.trim();
  switch (shownPage) {
    case 'choice':
      return shownLogin
        ? { title: 'С возвращением.', subtitle: 'Войди в ваше пространство для двоих.' }
        : { title: 'Давай знакомиться.', subtitle: 'Создай аккаунт, всё интересное дальше.' };
    case 'email':
      return { title: shownLogin ? 'Войти по email' : 'Создать аккаунт' };
    case 'recovery':
      return {
        title: 'Забыли пароль?',
        subtitle: 'Укажи email своего аккаунта, чтобы восстановить доступ.',
      };
    // The words follow the fields. If no password has been chosen yet, `Fields` adds a password
    // field, and the subtitle ends with "и придумай пароль".
    case 'signup-code':
      return {
        title: 'Подтверди email',
        subtitle: `Введи код из письма на ${address}${passwordChosen ? '' : ' и придумай пароль'}.`,
      };
    // The sentence is true whether or not the address has an account, so the page doesn't reveal
    // which it is.
    case 'reset-password':
      return {
        title: 'Новый пароль',
        subtitle: `Если аккаунт с адресом ${address} существует, на него отправлен код. Введи его и задай новый пароль.`,
      };
  }
}

/**
 * Picks the inputs for the page. Pages with two inputs get a component of their own, since they
 * need a ref to move the focus from the first input to the second.
 */
function Fields({ auth, onTelegramSession }: Props) {
  switch (auth.shownPage) {
    case 'choice':
      return <Providers auth={auth} onTelegramSession={onTelegramSession} />;
    case 'email':
      return <AddressAndPassword auth={auth} />;
    // There is no second field to go to, so the "next" key sends the request.
    case 'recovery':
      return (
        <AddressField
          value={auth.email}
          onChange={auth.typeEmail}
          onNext={auth.requestRecovery}
          disabled={auth.busy}
        />
      );
    case 'signup-code':
      // Without a password the code alone isn't enough: `confirmEmail` is then called from the
      // password field instead of the code field.
      if (!auth.passwordChosen) return <CodeAndPassword auth={auth} onSubmit={auth.confirmEmail} />;
      return (
        <CodeField
          value={auth.code}
          onChange={auth.typeCode}
          onSubmit={auth.confirmEmail}
          disabled={auth.busy}
        />
      );
    case 'reset-password':
      return <CodeAndPassword auth={auth} onSubmit={auth.resetPassword} />;
  }
}

function Providers({ auth, onTelegramSession }: Props) {
  // The choices are also blocked while the page is changing, so a press on the page that is fading
  // can't start another way to sign in. The text fields wait for `busy` only.
  const waits = auth.busy || auth.changing;
  return (
    <>
      <TelegramConnectButton authChoice onBeforeSession={onTelegramSession} disabled={waits} />
      <AuthProviderButton
        title="Продолжить с Google"
        icon={<ProviderMark />}
        disabled={waits}
        onPress={auth.signInWithGoogle}
      />
      <AuthProviderButton
        title="Продолжить с email"
        icon={<Icon name="mail" size={20} />}
        disabled={waits}
        onPress={auth.openEmail}
      />
    </>
  );
}

/**
 * Serves both signing in and creating an account: `signInWithEmail` submits either. `shownLogin`
 * changes the placeholder and tells the password manager whether to fill in a saved password or
 * offer a new one.
 */
function AddressAndPassword({ auth }: Pick<Props, 'auth'>) {
  const { atRest, busy, shownLogin } = auth;
  const address = useRef<TextInput>(null);
  const password = useRef<TextInput>(null);
  // Waits for `atRest` and runs again whenever it changes, so the address gets the focus once the
  // page has settled.
  useEffect(() => {
    // Somebody quick may be in the password field before the page has faded in. Moving the focus would put the rest of
    // their password into the address.
    if (atRest && !password.current?.isFocused()) address.current?.focus();
  }, [atRest]);
  return (
    <>
      <AddressField
        ref={address}
        value={auth.email}
        onChange={auth.typeEmail}
        onNext={() => password.current?.focus()}
        disabled={busy}
      />
      <PasswordField
        ref={password}
        label="Пароль"
        placeholder={shownLogin ? 'Введи пароль' : 'Пароль, минимум 8 символов'}
        autoComplete={shownLogin ? 'current-password' : 'new-password'}
        enterKeyHint="go"
        value={auth.password}
        onChange={auth.typePassword}
        onSubmit={auth.signInWithEmail}
        disabled={busy}
      />
      <TextLink title="Забыли пароль?" onPress={auth.openRecovery} disabled={busy} style={styles.forgotten} />
    </>
  );
}

/**
 * Shared by confirming an email and resetting a password, which differ only in `onSubmit`.
 * Submitting the code merely moves the focus to the password; the password field is the one that
 * calls `onSubmit`.
 */
function CodeAndPassword({ auth, onSubmit }: Pick<Props, 'auth'> & { onSubmit: () => void }) {
  const password = useRef<TextInput>(null);
  return (
    <>
      <CodeField
        value={auth.code}
        onChange={auth.typeCode}
        onSubmit={() => password.current?.focus()}
        disabled={auth.busy}
      />
      <PasswordField
        ref={password}
        label="Новый пароль"
        placeholder="Новый пароль, минимум 8 символов"
        autoComplete="new-password"
        enterKeyHint="done"
        value={auth.password}
        onChange={auth.typePassword}
        onSubmit={onSubmit}
        disabled={auth.busy}
      />
    </>
  );
}

/**
 * The children of `Fields` are laid out directly in `body`, so its gap applies between them. The
 * negative margin of `forgotten` takes 6 from the gap of 12, which leaves 6 between the password
 * and the link.
 */
const styles = StyleSheet.create({
  subtitle: { marginTop: 8 },
  body: { marginTop: 26, gap: 12 },
  forgotten: { alignSelf: 'flex-end', marginTop: -6 },
});
