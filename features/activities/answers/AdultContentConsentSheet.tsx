import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import {
  adultContentAge,
  adultContentAllowed,
  isMinorAmong,
  WAIT_FOR_PARTNER,
} from '@/domain/pair/adultContent';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';

const reasons = {
  minor: 'Контент 18+ доступен с 18 лет.',
  unknown: 'Укажи полную дату рождения в профиле, чтобы показывать 18+.',
  adult: 'Включи «Показывать 18+» в профиле.',
};

/** Opens in place of content for adults, and says why it is hidden. Only the profile has the setting to show it. */
export function AdultContentConsentSheet({ onClose }: { onClose: () => void }) {
  const { state } = useApp();
  const worded = useGenderText();
  const age = adultContentAge(state);
  // Activities for two stay closed to both as long as one of them is under age.
  const reason = adultContentAllowed(state) && isMinorAmong(state) ? WAIT_FOR_PARTNER : reasons[age];
  return (
    <Sheet visible title="18+ скрыто" onClose={onClose}>
      <Txt color={C.muted} style={styles.reason}>
        {worded(reason)}
      </Txt>
      <Button title="Закрыть" variant="ghost" onPress={onClose} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  reason: { marginBottom: 12 },
});
