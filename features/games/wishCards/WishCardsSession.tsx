import type { TableGame } from '@/domain/records/games';
import { FinalScore } from '@/features/games/common/FinalScore';
import { GameNoteSheet } from '@/features/games/common/GameNoteSheet';
import { TableCompletion } from '@/features/games/common/TableCompletion';
import { tableGameWinner } from '@/store/games/gameWagers';
import { DarkOneSession } from './DarkOneSession';
import { LegacyWishCardsSession } from './LegacyWishCardsSession';

/** A game with one of the two decks of wish cards. */
export function WishCardsSession({ game, onClose }: { game: TableGame; onClose: () => void }) {
  const { wish } = game;
  if (!wish) return <GameNoteSheet title={game.title} note="Эта партия недоступна." onClose={onClose} />;
  if (game.status === 'closed') {
    return (
      <TableCompletion game={game} summary={`Выполнено карт: ${wish.completed}`} onClose={onClose}>
        <FinalScore scores={wish.points} winner={tableGameWinner(game)} />
      </TableCompletion>
    );
  }
  const Session = wish.part === 1 ? DarkOneSession : LegacyWishCardsSession;
  return <Session game={game} wish={wish} onClose={onClose} />;
}
