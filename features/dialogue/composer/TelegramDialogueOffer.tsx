import { StyleSheet, View } from 'react-native';
import { deviceTelegram } from '@/features/onboarding/signIn/deviceTelegram';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { useTelegramStatus } from './useTelegramStatus';

const PUT_OFF = 'telegram-dialogue-offer-v1';

/** The only form of link that is accepted: it opens a bot at its set-up. */
const setupLink = /^https:\/\/t\.me\/\w+\?start=setup$/;

/** Offers a common chat in Telegram to a person whose account is linked there. The partner doesn't see the offer. */
export function TelegramDialogueOffer({ active }: { active: boolean }) {
  const { deviceValues } = useApp();
  const putOff = useDeviceValue(deviceValues, PUT_OFF);
  const status = useTelegramStatus(active);
  if (!active || putOff === undefined || putOff === '1') return null;
  if (!status?.linked || status.sync || !setupLink.test(status.botUrl)) return null;

  const connect = () =>
    deviceTelegram.openLink(status.botUrl).catch(() => {
      // If the link can't be opened, the offer stays, and the person can try again.
    });
  return (
    <View style={styles.offer}>
      <Txt size={11} color={C.muted} style={styles.caption}>
        Kerno · только для тебя
      </Txt>
      <Card style={styles.card}>
        <Txt role="heading" size={17} weight="semi">
          Подключить Telegram?
        </Txt>
        <Txt color={C.muted} style={styles.text}>
          Создайте общий чат пары в привычном Telegram, чтобы переписка была синхронизирована.
        </Txt>
        <Button compact title="Подключить" onPress={connect} />
        <Button compact title="Позже" variant="ghost" onPress={() => deviceValues.set(PUT_OFF, '1')} />
      </Card>
    </View>
  );
}

const styles = StyleSheet.create({
  offer: { alignSelf: 'center', width: '100%', maxWidth: 360, gap: 6, paddingTop: 12 },
  caption: { textAlign: 'center' },
  card: { gap: 4, padding: 16, paddingBottom: 8 },
  text: { marginBottom: 10 },
});
