/*
 * Plays a story that branches at every choice. The list of choices taken is the only state, and
 * the scene, the step number and the route are worked out from it at each render. A choice adds to
 * the end of the list and «Назад» drops the last entry. A scene with an `ending` shows no choices,
 * but a button that passes the route to `finish`.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { type StoryChoice, story } from '@/features/games/texts/story';
import { usePlace } from '@/platform/views/coveringWindows';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import type { GameBodyProps } from './gameBody';

/** A story in which the two choose the way at every fork. */
export function StoryScenario({ finish }: GameBodyProps) {
  const worded = useGenderText();
  const [taken, setTaken] = usePlace<readonly StoryChoice[]>('story', []);
  // The last choice names the scene that shows now. With an empty list `at(-1)` is undefined, and
  // the story stands at `start`.
  const key = taken.at(-1)?.next ?? 'start';
  const { title, text, choices, ending } = story[key];
  // Counted from 1: after two choices this is 3. At an ending the total is set to the same number,
  // so the progress there reads 3 / 3.
  const step = taken.length + 1;
  // If the pair stays at home in the story, it has one step less.
  const steps = ending ? step : key === 'home' ? 3 : 4;
  const route = taken.map((choice) => choice.title).join(' → ');
  // Both layouts below use this button. A fork shows it only after a first choice, while an ending
  // always has it, so the pair can still take another way before finishing.
  const back = (
    // A key for each step, or a double tap would go back twice.
    <Button
      key={`back:${step}`}
      compact={!ending}
      title="Назад"
      variant="ghost"
      onPress={() => setTaken(taken.slice(0, -1))}
    />
  );

  return (
    <>
      <ActivityPromptCard title={title} description={text} progress={`${step} / ${steps}`} fit={!ending} />
      {ending ? (
        <>
          <ActivityActions fullWidth order={-1}>
            <Card style={styles.ending}>
              <Txt maxFontSizeMultiplier={GROWTH.panel}>{worded(ending)}</Txt>
            </Card>
          </ActivityActions>
          <ActivityActions>{back}</ActivityActions>
          <ActivityActions order={1}>
            <Button title="Сделано" onPress={() => finish({ summary: `Ваш маршрут в истории: ${route}.` })} />
          </ActivityActions>
        </>
      ) : (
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
            {taken.length > 0 && back}
          </View>
        </ActivityActions>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  ending: { paddingHorizontal: 16, paddingVertical: 12 },
  buttons: { gap: 8 },
});
