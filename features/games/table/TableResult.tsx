import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { LostConnection } from '@/features/games/common/LostConnection';
import { TableCompletion } from '@/features/games/common/TableCompletion';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { tableGameWinner } from '@/store/games/gameWagers';
import { askedForRematch } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { SmallBoard } from './Board';
import { matchOutcome } from './matchOutcome';
import { useRematch } from './useRematch';

type Props = Pick<
  ComponentProps<typeof TableCompletion>,
  'onClose' | 'beforeClose' | 'onEnd' | 'onCapture'
> & {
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
  // If the game is closed, nobody can answer a request for another match, but the partner can be invited to a new game.
  const goesOn = game.status === 'playing';
  const invites = timedGameInvitation(game) && !goesOn;
  const { asked, ask } = useRematch(game);
  // Whoever reads a message while they wait comes back here afterwards.
  useUnfinished(() => goesOn && asked);
  const partner = otherPerson(state.activePerson);

  const withdrawn = invites && game.participants.length < 2;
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
            <>
              {askedForRematch(game, partner) && (
                <Txt aria-live="polite" style={styles.wish}>
                  {`${memberName(state, partner)} хочет ещё партию.`}
                </Txt>
              )}
              <Button
                title={asked ? 'Ждём ответа' : 'Ещё партию'}
                variant="secondary"
                disabled={asked}
                onPress={ask}
              />
            </>
          )
        )
      }
    >
      {tic?.result && <SmallBoard tic={tic} />}
      {goesOn && asked && <LostConnection />}
    </TableCompletion>
  );
}

const styles = StyleSheet.create({
  wish: { textAlign: 'center' },
});
