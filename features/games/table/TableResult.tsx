import type { ComponentProps } from 'react';
import { otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { LostConnection } from '@/features/games/common/LostConnection';
import { TableCompletion } from '@/features/games/common/TableCompletion';
import { useReached } from '@/platform/running/useNow';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { tableGameWinner } from '@/store/games/gameWagers';
import { askedForRematch } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { SmallBoard } from './Board';
import { matchOutcome } from './matchOutcome';
import { useRematch } from './useRematch';

/** If the partner doesn't agree to another match within this time, in milliseconds, the person can invite them anew. */
const PATIENCE = 15_000;

type Props = Pick<ComponentProps<typeof TableCompletion>, 'onClose' | 'beforeClose' | 'onCapture'> & {
  game: TableGame;
  /** Whether the match was played on this screen, and not only its result was opened. */
  wasPlayed: boolean;
  /** Starts over with a new invitation. */
  onRetry?: () => void;
};

/** The end of a match or of the whole game, and the offer of another match. */
export function TableResult({ game, wasPlayed, onRetry, ...completion }: Props) {
  const { state } = useApp();
  const { tic, truth, awardedPoints } = game;
  const winner = tableGameWinner(game);
  // If the game is closed, nobody can answer a request for another match.
  const goesOn = game.status === 'playing';
  const { asked, ask } = useRematch(game);
  // A partner who has closed the game doesn't see the request for another match. So after a while without an answer,
  // the person can send a new invitation instead.
  const unheard = useReached(asked ? game.updatedAt + PATIENCE : undefined);
  const partnerAsks = askedForRematch(game, otherPerson(state.activePerson));
  const invites =
    game.gameId === 'tic-tac-toe' &&
    game.mode === 'two-devices' &&
    (!goesOn || unheard || !(wasPlayed || asked || partnerAsks));

  const withdrawn = timedGameInvitation(game) && !goesOn && game.participants.length < 2;
  let summary = truth ? `Пройдено карточек: ${truth.completed}` : 'Игра закончена.';
  if (withdrawn) summary = 'Можно отправить новое приглашение.';

  return (
    <TableCompletion
      {...completion}
      game={game}
      title={withdrawn ? 'Приглашение отозвано' : undefined}
      summary={matchOutcome(state, game) ?? summary}
      verdict={Boolean(tic?.result)}
      points={awardedPoints && (awardedPoints.me ?? 0) + (awardedPoints.partner ?? 0)}
      celebrate={
        wasPlayed && Boolean(winner) && (game.mode === 'one-device' || winner === state.activePerson)
      }
      closeTitle={tic?.result ? 'Закончить игру' : 'Готово'}
      actions={
        invites && onRetry ? (
          <Button title="Пригласить снова" variant="secondary" onPress={onRetry} />
        ) : (
          goesOn && (
            <Button
              title={asked ? 'Ждём ответа' : 'Ещё партию'}
              variant="secondary"
              disabled={asked}
              onPress={ask}
            />
          )
        )
      }
    >
      {tic?.result && <SmallBoard tic={tic} />}
      {goesOn && asked && <LostConnection />}
    </TableCompletion>
  );
}
