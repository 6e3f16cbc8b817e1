import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { accountError } from '@/cloud/account/accountErrors';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { AuthProviderButton } from './AuthProviderButton';
import { deviceTelegram } from './deviceTelegram';
import { TelegramMark } from './TelegramMark';
import { telegramEnabled, tryOpenTelegram } from './telegramBot';
import type { TelegramChallenge } from './telegramClient';
import { begunLogin, connectTelegram } from './telegramConnection';

type Props = {
  /** The id of the user to whose account Telegram is linked. Without one, the person signs in with Telegram. */
  owner?: string | null;
  /** Called just before the person is signed in. */
  onBeforeSession?: (email: string, created: boolean) => Promise<void>;
  onDone?: () => void;
  disabled?: boolean;
  highlight?: boolean;
  /** Makes it look like the buttons for the other ways to sign in. */
  authChoice?: boolean;
};

/** Opens the Telegram bot, and waits until the person has answered it. */
export function TelegramConnectButton(props: Props) {
  const { owner = null, onBeforeSession, onDone, disabled = false, highlight = false, authChoice } = props;
  const attempt = useRef<AbortController>(null);
  const [busy, setBusy] = useState(false);
  const [link, setLink] = useState('');
  const [error, setError] = useState('');

  function stop() {
    attempt.current?.abort();
    attempt.current = null;
    setBusy(false);
    setLink('');
  }
  // The attempt ends when the button goes away, and when another user signs in.
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever is signed in now hasn't asked for it
  useEffect(() => stop, [owner]);

  async function start(begun?: TelegramChallenge) {
    const controller = new AbortController();
    const { signal } = controller;
    attempt.current = controller;
    setBusy(true);
    setError('');
    await connectTelegram({ owner, signal, onLink: setLink, onBeforeSession }, deviceTelegram, begun)
      .then(() => {
        if (!signal.aborted) onDone?.();
      })
      .catch((failure) => {
        if (!signal.aborted) setError(accountError(failure, owner ? 'load' : 'login'));
      });
    if (attempt.current === controller) stop();
  }

  const goOn = useEffectEvent((begun?: TelegramChallenge) => {
    if (begun && !attempt.current) void start(begun);
  });
  useEffect(() => {
    if (owner) return;
    let here = true;
    begunLogin(deviceTelegram).then(
      (begun) => here && goOn(begun),
      () => {},
    );
    return () => {
      here = false;
    };
  }, [owner]);

  function press() {
    if (link) void tryOpenTelegram(link, deviceTelegram.openLink);
    else if (!attempt.current) void start();
  }

  if (!telegramEnabled) return null;
  const idleTitle = owner ? 'Подключить Telegram' : 'Продолжить с Telegram';
  const busyTitle = owner ? 'Подключаем…' : 'Входим…';
  const title = link ? 'Открыть Telegram' : busy ? busyTitle : idleTitle;
  const button = { title, disabled: disabled || (busy && !link), onPress: press };

  return (
    <View style={styles.column}>
      <View style={highlight && !busy && styles.ring}>
        {authChoice ? (
          <AuthProviderButton {...button} primary icon={<TelegramMark color={C.paper} />} />
        ) : (
          <Button {...button} variant="secondary" icon={link ? 'external-link' : undefined} />
        )}
      </View>
      {busy && <Button title="Отмена" variant="ghost" onPress={stop} />}
      {error ? (
        <Txt role="alert" color={C.ember} style={styles.error}>
          {error}
        </Txt>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 8 },
  error: { textAlign: 'center' },
  ring: { padding: 3, borderWidth: 2, borderColor: C.action, borderRadius: 30 },
});
