/*
 * Offers the options of a guessing round as answers, and turns the chosen text back into its
 * number for `onChoose`. Without a round to present it draws nothing.
 */
import { useRef } from 'react';
import type { GuessGame } from '@/domain/records/games';
import { ActivityResponse } from '@/features/activities/answers/ActivityResponse';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { guessPresentation } from './guessPresentation';

type Props = { session: GuessGame; onChoose: (option: number) => void };

/** The options of the current round. Only the first tap on them counts. */
export function GuessChoices({ session, onChoose }: Props) {
  const { state } = useApp();
  // A ref changes at once, while a state would still have its old value at a second tap before the
  // next render.
  const sent = useRef<string>(null);
  const round = guessPresentation(state, session);
  if (!round) return null;

  // Changes with each round and stage, for example from 'g:0:self' to 'g:0:guess', which unlocks
  // the next choice.
  const id = `${session.id}:${session.index}:${session.stage}`;
  const choose = (option: string) => {
    if (sent.current === id) return;
    sent.current = id;
    // With two equal texts, the number of the first would be sent.
    onChoose(round.options.indexOf(option));
  };
  return (
    <ActivityActions fullWidth>
      <ActivityResponse
        card={{ id, prompt: round.prompt, options: round.options }}
        value=""
        onChange={() => {}}
        onSubmit={choose}
      />
    </ActivityActions>
  );
}
