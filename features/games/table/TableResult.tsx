import { memberName } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { TableCompletion } from '@/features/games/common/TableCompletion';
import { tableGameWinner } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import type { SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { SmallBoard } from './Board';
import { useRematch } from './useRematch';

type Props = Pick<SheetCloseProps, 'onClose' | 'beforeClose'> & {
  game: TableGame;
  /** The match has ended on this screen. */
  wasPlayed: boolean;
};

/** The end of a match or of the whole game, and the offer of another match. */
export function TableResult({ game, wasPlayed, ...closing }: Props) {
  const { state } = useApp();
  const { tic, truth, awardedPoints } = game;
  const winner = tableGameWinner(game);
  // Once the partner has ended the game, a request would wait for ever.
  const goesOn = game.status === 'playing';
  const { asked, ask } = useRematch(game);

  let summary = truth ? `Пройдено карточек: ${truth.completed}` : 'Игра закончена.';
  if (tic?.result) summary = winner ? `Победа – ${memberName(state, winner)}` : 'Ничья';

  return (
    <TableCompletion
      {...closing}
      game={game}
      summary={summary}
      verdict={Boolean(tic?.result)}
      points={awardedPoints && (awardedPoints.me ?? 0) + (awardedPoints.partner ?? 0)}
      celebrate={
        wasPlayed && Boolean(winner) && (game.mode === 'one-device' || winner === state.activePerson)
      }
      closeTitle={tic?.result ? 'Закончить игру' : 'Готово'}
      actions={
        goesOn && (
          <Button
            title={asked ? 'Ждём ответа' : 'Ещё партию'}
            variant="secondary"
            disabled={asked}
            onPress={ask}
          />
        )
      }
    >
      {tic?.result && <SmallBoard tic={tic} />}
    </TableCompletion>
  );
}
