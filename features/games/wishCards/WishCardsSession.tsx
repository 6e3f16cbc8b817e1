/*
 * Decides what a game of wish cards shows. A game without a `wish` record gets a note, a closed
 * one its final score, and a running one the session of its deck. The order matters: the later
 * branches read `wish` and rely on the first check.
 */
import { memberName } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { FinalScore } from '@/features/games/common/FinalScore';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { TableCompletion } from '@/features/games/common/TableCompletion';
import { tableGameWinner } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DarkOneSession } from './DarkOneSession';
import { LegacyWishCardsSession } from './LegacyWishCardsSession';

/** A game with one of the two decks of wish cards. */
export function WishCardsSession({ game, onClose }: { game: TableGame; onClose: () => void }) {
  // This hook has to stay above the early returns, so that it runs on every render.
  const { state } = useApp();
  const { wish } = game;
  if (!wish) return <GameNoteSheet title={game.title} note="Эта партия недоступна." onClose={onClose} />;
  if (game.status === 'closed') {
    // Without a winner the summary reads as a draw.
    const winner = tableGameWinner(game);
    return (
      <TableCompletion
        game={game}
        summary={winner ? `Победа – ${memberName(state, winner)}` : 'Ничья'}
        verdict
        onClose={onClose}
      >
        <FinalScore scores={wish.points} winner={winner} />
        <Txt color={C.muted}>{`Выполнено карт: ${wish.completed}`}</Txt>
      </TableCompletion>
    );
  }
  // Both candidates are defined outside this component, so a new render keeps the same one
  // mounted, with its state.
  const Session = wish.part === 1 ? DarkOneSession : LegacyWishCardsSession;
  return <Session game={game} wish={wish} onClose={onClose} />;
}
