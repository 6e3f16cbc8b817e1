/*
 * Leads the two through the cards of `aliveDeck`. Under each card there is a timer, except on the
 * last one, where a field for an idea takes its place. `useSteps` keeps the position and is given
 * `end` for the finish. `end` turns a written idea into a wish and then hands the summary to
 * `finish`.
 */
import { StyleSheet } from 'react-native';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { aliveDeck } from '@/features/games/texts/decks';
import { keyboard } from '@/platform/input/keyboard';
import { usePlace } from '@/platform/views/coveringWindows';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import type { GameBodyProps } from './gameBody';
import { MinuteTimer } from './MinuteTimer';
import { useSteps } from './useSteps';

const SUMMARY = 'Пройдены три шага: музыка, внимание к деталям и планы на новый опыт.';

/** Two exercises of a minute each, and then an idea, which becomes a wish of the pair. */
export function AliveGame({ finish, onStep, active = true }: GameBodyProps & { active?: boolean }) {
  const { dispatch } = useApp();
  // Kept with `usePlace` and not in plain state, so that the text is still there if another screen
  // interrupts the game.
  const [written, setWritten] = usePlace('new idea', '');
  const idea = written.trim();

  const end = () => {
    // Spaces alone count as no idea: they are trimmed to an empty string, and the game ends
    // without adding a wish.
    if (!idea) return finish({ summary: SUMMARY });
    dispatch({
      type: 'WISH_ADD',
      wish: {
        id: uid(),
        title: idea,
        subtitle: 'Наше «впервые» · из игры',
        category: 'Места',
        imageKey: 'city',
        done: false,
      },
    });
    finish({ summary: `${SUMMARY} В желаниях сохранена идея: «${idea}».` });
  };
  // `index` is also the key of the timer and of the button, so each step mounts new ones and the
  // second minute doesn't go on from the first.
  const { index, card, isLast, progress, buttonTitle, next } = useSteps(aliveDeck, end, onStep);

  return (
    <>
      {card && <ActivityPromptCard title={card.title} description={card.text} progress={progress} />}
      {isLast ? (
        <ActivityActions fullWidth order={-1}>
          <GlassInput
            multiline
            aria-label="Наша новая идея"
            placeholder="Что попробуем впервые?"
            value={written}
            onChangeText={setWritten}
            style={[areaStyle, styles.idea]}
          />
        </ActivityActions>
      ) : (
        <MinuteTimer key={index} active={active} />
      )}
      <ActivityActions>
        <Button
          key={index}
          title={isLast && idea ? 'Сохранить желание' : buttonTitle}
          onPress={() => {
            // On the last step the field may still have the focus, so the keyboard is put away
            // before the step changes.
            keyboard.dismiss();
            next();
          }}
        />
      </ActivityActions>
    </>
  );
}

const styles = StyleSheet.create({
  idea: { minHeight: 72, maxHeight: 120 },
});
