/*
 * Shows the steps of `guideSteps` one at a time, with controls that can read the current step
 * aloud. `useSteps` keeps the position and, at the end, calls the function that hands the fixed
 * summary to `finish`.
 */
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { AudioControls } from '@/features/games/common/AudioControls';
import { guideSteps } from '@/features/games/texts/guide';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import type { GameBodyProps } from './gameBody';
import { useSteps } from './useSteps';

/**
 * The number is taken from the list, so the summary agrees with the progress shown on the cards.
 */
const summary = `Пройдены все ${guideSteps.length} шагов разговора: от благодарности до просьбы о поддержке и небольшой договорённости.`;

/** A conversation in steps, which the phone can read out. */
export function GuideScenario({ finish }: GameBodyProps) {
  // `index` is the key of the audio controls too, so each step mounts new ones with its own text.
  const { index, card, progress, buttonTitle, next } = useSteps(guideSteps, () => finish({ summary }));
  if (!card) return null;
  return (
    <>
      <ActivityPromptCard title={card.title} description={card.text} progress={progress} />
      <ActivityActions fullWidth order={-1}>
        <AudioControls key={index} compact text={`${card.title}. ${card.text}`} />
      </ActivityActions>
      <ActivityActions>
        <Button key={index} title={buttonTitle} onPress={next} />
      </ActivityActions>
    </>
  );
}
