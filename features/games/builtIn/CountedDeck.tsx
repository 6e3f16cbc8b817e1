/*
 * Plays a list of cards to its end, for the built-in invitations and for the pair's own
 * challenges. The two exported components only choose the cards and pass the rest of their props
 * on to `CountedDeck`, where `useSteps` moves from card to card and `end` reports the outcome.
 */
import type { CustomGame } from '@/domain/records/games';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { dareDeck, flirtDeck } from '@/features/games/texts/decks';
import { markedActivityOutcome } from '@/store/sessions/sessionAnswers';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import type { GameBodyProps } from './gameBody';
import { useSteps } from './useSteps';

/** Five invitations: to flirt, or to dare something. */
export function BoldGame({ mode, ...body }: GameBodyProps & { mode: 'flirt' | 'dare' }) {
  return <CountedDeck {...body} cards={mode === 'flirt' ? flirtDeck : dareDeck} />;
}

/** The challenges that the pair wrote themselves. */
export function ChallengeScenario({ game, ...body }: GameBodyProps & { game: CustomGame }) {
  // A challenge is a plain string and becomes a title alone, so its card has no description.
  return <CountedDeck {...body} cards={game.questions.map((title) => ({ title }))} />;
}

type Props = GameBodyProps & { cards: readonly { title: string; text?: string }[] };

/** Every card that is passed counts as done. */
function CountedDeck({ cards, finish, onStep }: Props) {
  // The same number goes in twice, as done and as total: two challenges end with «2 из 2».
  const end = () => finish(markedActivityOutcome(cards.length, cards.length));
  const { index, card, progress, buttonTitle, next } = useSteps(cards, end, onStep);
  return (
    <>
      {card && <ActivityPromptCard title={card.title} description={card.text} progress={progress} />}
      <ActivityActions>
        <Button key={index} title={buttonTitle} onPress={next} />
      </ActivityActions>
    </>
  );
}
