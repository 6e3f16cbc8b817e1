import { useEffect, useState } from 'react';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { TableGame } from '@/domain/records/games';
import type { MomentSource } from '@/domain/records/moments';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { WishCardsSession } from '@/features/games/wishCards/WishCardsSession';
import { MomentCapture } from '@/features/space/moments/MomentCapture';
import { usePlace } from '@/platform/views/coveringWindows';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { tableGameList } from '@/store/games/tableGameList';
import { tableFinished } from '@/store/games/tableGameRules';
import { isWishGameId } from '@/store/games/wishDecks';
import { useApp } from '@/store/storeContext';
import { OpenInvitation } from './OpenInvitation';
import { TableResult } from './TableResult';
import { TableSheet } from './TableSheet';
import { TimedInvitation } from './TimedInvitation';

type Props = {
  game: TableGame;
  /** The wager that this person has chosen. The game may be the partner's, with another wager. */
  ownWager?: string;
  onClose: () => void;
  /** Starts over with a new invitation. */
  onRetry?: () => void;
};

/** One stored game, from its invitation to its result. Its `key` has to change with the game and the person. */
export function TableSession({ game, ownWager, onClose, onRetry }: Props) {
  const { state } = useApp();
  if (tableGameList[game.gameId].adult && !adultActivityAllowed(state)) {
    return <AdultContentConsentSheet onClose={onClose} />;
  }
  if (isWishGameId(game.gameId)) return <WishCardsSession game={game} onClose={onClose} />;
  if (game.status !== 'invited') return <Play game={game} onClose={onClose} onRetry={onRetry} />;
  const invitation = { game, ownWager, onClose };
  if (timedGameInvitation(game)) return <TimedInvitation {...invitation} onRetry={onRetry} />;
  return <OpenInvitation {...invitation} />;
}

/** How long the players still see the board after the last move, in milliseconds, before the result covers it. */
const LAST_LOOK = 900;

function Play({ game, onClose, onRetry }: Omit<Props, 'ownWager'>) {
  const { dispatch } = useApp();
  const closed = game.status === 'closed';
  const over = closed || tableFinished(game);
  const end = () => {
    if (!closed) dispatch({ type: 'TABLE_GAME_CLOSE', id: game.id, discard: true });
  };
  // Whether the board has been shown here. It stays mounted below the result, so that the next match can begin at once.
  const [laid, setLaid] = useState(false);
  if (!over && !laid) setLaid(true);
  const [remembered, setRemembered] = usePlace<MomentSource | undefined>(`moment of ${game.id}`, undefined);
  const [seen, setSeen] = useState(false);
  if (!over && seen) setSeen(false);
  useEffect(() => {
    if (!over) return;
    const timer = setTimeout(() => setSeen(true), LAST_LOOK);
    return () => clearTimeout(timer);
  }, [over]);
  return (
    <>
      {laid && !closed && <TableSheet game={game} onClose={onClose} />}
      {over && (seen || closed || !laid) && (
        <TableResult
          wasPlayed={laid}
          game={game}
          // Whoever plays on a phone of their own, and only leaves the result, can still be asked for another match.
          beforeClose={(proceed) => {
            setLaid(false);
            proceed(game.mode === 'one-device' ? end : undefined);
          }}
          onClose={onClose}
          onEnd={() => {
            end();
            onClose();
          }}
          onRetry={onRetry}
          onCapture={() => setRemembered({ kind: 'game', id: game.id, round: game.round })}
        />
      )}
      {/* Not inside `TableResult`: that goes when the next match begins, and the person may still be writing here. */}
      {remembered && <MomentCapture visible source={remembered} onClose={() => setRemembered(undefined)} />}
    </>
  );
}
