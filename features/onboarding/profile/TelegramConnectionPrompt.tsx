import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { telegramRequest } from '@/features/onboarding/signIn/deviceTelegram';
import { dropSessionMark, hasSessionMark, watchWindowFocus } from '@/platform/running/browserWindow';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { AccountProfileSheet } from './AccountProfileSheet';
import { useTelegramConnection } from './useTelegramConnection';

const REQUEST_KEY = 'kerno-telegram-connect';

/** For somebody who came to the web application in order to link Telegram: reminds them until they have done so. */
export function TelegramConnectionPrompt() {
  const [requested] = useState(() => hasSessionMark(REQUEST_KEY));
  const { session, snapshot } = useAccount();
  if (!requested || !session || snapshot?.profile.setup_step !== 'done') return null;
  return <Reminder key={session.user.id} owner={session.user.id} />;
}

function Reminder({ owner }: { owner: string }) {
  const [profileOpen, setProfileOpen] = useState(false);
  const [settled, setSettled] = useState(false);
  const { status, load } = useTelegramConnection(settled ? undefined : owner);
  useEffect(() => watchWindowFocus(() => load(true)), [load]);

  const reminded = useRef(false);
  const settle = useEffectEvent(async (synced: boolean) => {
    setSettled(true);
    // A person who has seen this reminder and then linked Telegram has just heard from the bot, and needs no notice.
    if (!reminded.current && !synced) await telegramRequest('setup_notice', {}, owner).catch(() => {});
    dropSessionMark(REQUEST_KEY);
  });
  useEffect(() => {
    if (status?.linked) void settle(status.sync);
    else if (status) reminded.current = true;
  }, [status]);

  return (
    <>
      {status && !status.linked && (
        <View style={styles.place}>
          <View style={styles.card}>
            <Txt size={15}>Подключи Telegram, чтобы продолжить в общем чате.</Txt>
            <Button title="Подключить Telegram" onPress={() => setProfileOpen(true)} />
          </View>
        </View>
      )}
      <AccountProfileSheet visible={profileOpen} focusTelegram onClose={() => setProfileOpen(false)} />
    </>
  );
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    left: 16,
    right: 16,
    bottom: 100,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  // Opaque and not of glass, since the mascot's caption may lie beneath the card.
  card: {
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: 20,
    backgroundColor: C.cardRaised,
    gap: 14,
    width: '100%',
    maxWidth: 440,
    padding: 18,
  },
});
