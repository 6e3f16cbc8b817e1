/*
 * Shows the state of the Telegram link and lets the person change it. The status comes from the
 * `connection` that the parent passes in, while the progress and failure of unlinking are kept
 * here. After either change the section calls `load` and doesn't alter the status itself. Until a
 * status or an error arrives, it says that it is checking.
 */
import type { User } from '@supabase/supabase-js';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { accountError } from '@/cloud/account/accountErrors';
import { useAccount } from '@/cloud/account/useAccount';
import { deviceTelegram, telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { TelegramConnectButton } from '@/features/onboarding/signIn/TelegramConnectButton';
import { isSetupLink, telegramEnabled } from '@/features/onboarding/signIn/telegramBot';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ProblemLine } from './ProblemLine';
import type { TelegramConnection } from './useTelegramConnection';

type Props = { connection: TelegramConnection; highlight?: boolean; onLayout?: ViewProps['onLayout'] };

/** Links Telegram to the account, or unlinks it. */
export function TelegramSettings(props: Props) {
  // The key ties the section to one user. When another account signs in, a new section mounts with
  // fresh state, and the old one aborts its request as it goes.
  const user = useAccount().session?.user;
  return telegramEnabled && user ? <Section key={user.id} {...props} user={user} /> : null;
}

function Section({ connection, highlight, onLayout, user }: Props & { user: User }) {
  const { status, load } = connection;
  const { toast } = useApp();
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState('');
  // Holds the controller of the unlinking under way, and null between requests.
  const running = useRef<AbortController>(null);
  useEffect(() => () => running.current?.abort(), []);

  // An account that has only Telegram is turned away with a toast before any request, since it
  // needs another way to sign in first.
  async function unlink() {
    if (user.app_metadata?.telegram_only) return toast('Сначала добавь другой способ входа в аккаунт.');
    // The ref changes at once, whereas `busy` changes only with the next render, so a second quick
    // press is stopped here.
    if (running.current) return;
    running.current = new AbortController();
    setBusy(true);
    setFailed('');
    // Success reloads the connection, and a failure becomes a text for the line below the buttons.
    await telegramRequest('disconnect', { removeAccount: true }, user.id, running.current.signal).then(
      () => load(),
      (failure) => setFailed(accountError(failure)),
    );
    running.current = null;
    setBusy(false);
  }

  // A failed unlinking takes precedence over a loading error. The button to try again appears only
  // when there is no status, as otherwise the controls for linking or unlinking are there.
  const error = failed || connection.error;
  return (
    <View onLayout={onLayout} style={styles.section}>
      {!status && !error && (
        <Txt color={C.muted} style={styles.centred}>
          Проверяем подключение…
        </Txt>
      )}
      {status && !status.linked && (
        <TelegramConnectButton
          owner={user.id}
          highlight={highlight}
          disabled={busy}
          onDone={() => load(true)}
        />
      )}
      {status?.linked && (
        <Row style={styles.linked}>
          <CircleButton
            icon="send"
            size={48}
            label="Открыть бота Telegram"
            disabled={!isSetupLink(status.botUrl)}
            onPress={() => deviceTelegram.openLink(status.botUrl).catch(() => {})}
          />
          <Button
            variant="ghost"
            title={busy ? 'Отвязываем…' : 'Отвязать Telegram'}
            disabled={busy}
            onPress={unlink}
            style={styles.unlink}
          />
        </Row>
      )}
      <ProblemLine text={error} size={14} style={styles.centred} />
      {error !== '' && !status && <Button variant="ghost" title="Повторить" onPress={() => load()} />}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: 12, marginTop: 24 },
  linked: { justifyContent: 'center', gap: 8 },
  unlink: { flexShrink: 1 },
  centred: { textAlign: 'center' },
});
