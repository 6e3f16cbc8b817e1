import { useRef, useState } from 'react';
import type { TableGame } from '@/domain/records/games';
import type { DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import type { WishCardMove } from '@/store/actions';
import { useApp } from '@/store/storeContext';
import { wishAction } from './wishSession';

type Made = { revision: number; move: WishCardMove };

/** A move first swipes the front card away, and is sent when the card has left. Each `revision` takes only one move. */
export function useSwipedMove(game: TableGame) {
  const { dispatch } = useApp();
  const deck = useRef<DeckCommands>(null);
  // A ref and not a state, since a second tap may come before the next render.
  const last = useRef<Made>(null);
  const [shown, setShown] = useState<Made>();

  const send = useLatest((move: WishCardMove) => {
    if (last.current?.revision === game.revision) return;
    last.current = { revision: game.revision, move };
    keyboard.dismiss();
    if (!deck.current) return dispatch(wishAction(game, move));
    setShown(last.current);
    deck.current.go(1);
  });
  const finishSwipe = useLatest(() => {
    if (last.current?.revision === game.revision) dispatch(wishAction(game, last.current.move));
  });

  return { deck, send, finishSwipe, pending: shown?.revision === game.revision ? shown.move : undefined };
}
