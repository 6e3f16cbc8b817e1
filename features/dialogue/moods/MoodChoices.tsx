/*
 * Draws every entry of `moodOptions` as a radio button, two to a row where the letters allow it.
 * It keeps no state: the parent passes the chosen mood, and a press hands the pressed one back
 * through `onChange`.
 */
import { StyleSheet, View } from 'react-native';
import { moodLabel } from '@/domain/moods/moodRules';
import type { MoodValue } from '@/domain/records/moods';
import { moodOptions } from '@/store/moods/currentMood';
import { sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { MoodOption } from './MoodOption';

/**
 * Without `value` no option is marked as chosen.
 */
type Props = { value?: MoodValue; onChange: (value: MoodValue) => void };

export function MoodChoices({ value, onChange }: Props) {
  return (
    <View role="radiogroup" aria-label="Твоё настроение на сегодня" style={styles.grid}>
      {moodOptions.map((option) => (
        <MoodOption
          key={option.value}
          half
          title={moodLabel(option.value)}
          sign={
            <Txt size={24} allowFontScaling={false}>
              {option.emoji}
            </Txt>
          }
          chosen={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  grid: { ...sheetRows, flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
});
