import type { ComponentProps } from 'react';
import type { TableGame } from '@/domain/records/games';
import { GameCompletion } from '@/features/activities/answers/GameCompletion';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import type { SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { Celebration } from './Celebration';
import { TableGameWagerResult } from './GameWagerResult';

type Props = Omit<ComponentProps<typeof GameCompletion>, 'source'> &
  Pick<SheetCloseProps, 'beforeClose'> & {
    game: TableGame;
    celebrate?: boolean;
    /** For the button below the result, if it does more than close the sheet. */
    onEnd?: () => void;
  };

/** How a table game has ended, and what the loser owes. */
export function TableCompletion({
  game,
  celebrate = false,
  beforeClose,
  onEnd,
  children,
  ...completion
}: Props) {
  return (
    <ActivitySheet
      // It needs a frame of its own, or the result would stand below the game's rules and not cover them.
      independent
      headerTitle={game.title}
      materialTitle={game.title}
      beforeClose={beforeClose}
      onClose={completion.onClose}
    >
      <GameCompletion
        {...completion}
        onClose={onEnd ?? completion.onClose}
        source={{ kind: 'game', id: game.id, round: game.round }}
      >
        {/* Stands first, so that the loser needn't scroll to see what they owe. */}
        <TableGameWagerResult game={game} />
        {children}
      </GameCompletion>
      <Celebration active={celebrate} />
    </ActivitySheet>
  );
}
