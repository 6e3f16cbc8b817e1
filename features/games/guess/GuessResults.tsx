/*
 * Shows the outcome of a finished game: the scores, the fate of the wager and, after a wrong
 * guess, a way to look at the misses.
 */
import type { GuessGame } from '@/domain/records/games';
import { GameCompletion } from '@/features/activities/answers/GameCompletion';
import { Celebration } from '@/features/games/common/Celebration';
import { FinalScore } from '@/features/games/common/FinalScore';
import { GameWagerResult } from '@/features/games/common/GameWagerResult';
import { guessScores } from '@/store/games/guessRounds';
import { Button } from '@/ui/kit/Button';

type Props = {
  session: GuessGame;
  celebrates: boolean;
  onReview: (index: number) => void;
  onClose: () => void;
};

export function GuessResults({ session, celebrates, onReview, onClose }: Props) {
  const { id, rounds, wager } = session;
  const scores = guessScores(session);
  const leader = scores.me > scores.partner ? 'me' : 'partner';
  // Equality has to be checked here, because `leader` falls to the partner on a tie: 3 to 3 gives
  // 'partner' there, but null as the winner.
  const winner = scores.me === scores.partner ? null : leader;
  // Is -1 if every guess was right, which hides the button. A miss in the first round gives 0,
  // hence the test with `>= 0`.
  const firstMiss = rounds.findIndex(({ actual, guess }) => actual !== guess);
  return (
    <>
      <GameCompletion
        summary="Угаданные ответы партнёра"
        source={{ kind: 'game', id }}
        onClose={onClose}
        actions={
          firstMiss >= 0 && (
            <Button title="Посмотреть несовпадения" variant="secondary" onPress={() => onReview(firstMiss)} />
          )
        }
      >
        <GameWagerResult wager={wager} winner={winner} />
        <FinalScore scores={scores} winner={winner} />
      </GameCompletion>
      <Celebration active={celebrates} />
    </>
  );
}
