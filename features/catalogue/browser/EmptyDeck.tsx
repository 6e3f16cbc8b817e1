import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { persons } from '@/domain/pair/persons';
import { useNow } from '@/platform/running/useNow';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { section: string; onClose: () => void; onMood: () => void };

/** Shown when there are no cards. If they depend on both moods and one is missing, it offers to choose a mood. */
export function EmptyDeck({ section, onClose, onMood }: Props) {
  const { state } = useApp();
  const now = useNow();
  const worded = useGenderText();
  const goesByMood = section === 'spark' || section === 'mixed';
  const lacksMood = goesByMood && persons.some((person) => !currentMood(state, person, now));
  return (
    <View style={styles.page}>
      <Txt size={20} weight="serif" style={styles.line}>
        Сейчас нет подходящих вариантов.
      </Txt>
      <ActivityActions fullWidth>
        <Button title="Открыть каталог" variant="ghost" onPress={onClose} />
      </ActivityActions>
      {lacksMood && (
        <>
          <Txt size={12} color={C.muted} style={styles.line}>
            {worded('Для подбора под вас обоих нужен сегодняшний настрой каждого.')}
          </Txt>
          <ActivityActions fullWidth>
            <Button title="Выбрать свой настрой" variant="secondary" onPress={onMood} />
          </ActivityActions>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 12, paddingHorizontal: 12, paddingTop: 140 },
  line: { textAlign: 'center' },
});
