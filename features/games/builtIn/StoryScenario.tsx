import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { type StoryChoice, story } from '@/features/games/texts/story';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import type { GameBodyProps } from './gameBody';

/** A story in which the two choose the way at every fork. */
export function StoryScenario({ finish }: GameBodyProps) {
  const worded = useGenderText();
  const [taken, setTaken] = useState<readonly StoryChoice[]>([]);
  const key = taken.at(-1)?.next ?? 'start';
  const { title, text, choices, ending } = story[key];
  const step = taken.length + 1;
  // The way that stays at home is one step shorter.
  const steps = ending ? step : key === 'home' ? 3 : 4;
  const route = taken.map((choice) => choice.title).join(' → ');

  return (
    <>
      <ActivityPromptCard title={title} description={text} progress={`${step} / ${steps}`} fit={!ending} />
      {ending && (
        <Card style={styles.ending}>
          <Txt size={15}>{worded(ending)}</Txt>
        </Card>
      )}
      <ActivityActions fullWidth>
        <View style={styles.buttons}>
          {choices?.map((choice) => (
            <Button
              key={choice.next}
              compact
              title={choice.title}
              variant="secondary"
              onPress={() => setTaken([...taken, choice])}
            />
          ))}
          {ending && (
            <Button title="Сделано" onPress={() => finish({ summary: `Ваш маршрут в истории: ${route}.` })} />
          )}
          {taken.length > 0 && (
            <Button compact title="Назад" variant="ghost" onPress={() => setTaken(taken.slice(0, -1))} />
          )}
        </View>
      </ActivityActions>
    </>
  );
}

const styles = StyleSheet.create({
  ending: { marginTop: 16, padding: 16 },
  buttons: { gap: 8 },
});
