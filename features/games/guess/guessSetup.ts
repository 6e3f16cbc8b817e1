import { guessCollection } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { DeviceMode } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf } from '@/store/actions';
import { isOnOwnPhone, isOver } from '@/store/games/guessGame';
import { uid } from '@/store/initialState';

/** The way from the rules to a game. Each field that is set is a sheet over those before it. */
export type GuessSetup = {
  mode: DeviceMode;
  /** The id is drawn with the step: two taps in it make one game, and another step makes another. */
  wagerStep?: { collectionId: string; nextId: string };
  adultNotice?: boolean;
  gameId?: string;
};

/**
 * A collection is chosen: it leads to the unfinished game, to the question about a wager, or, once that is
 * answered, to a new game.
 */
export function startGuess(
  state: PairState,
  setup: GuessSetup,
  collectionId: string,
  wager?: string,
): { setup: GuessSetup; action?: ActionOf<'GUESS_START'> } {
  const { mode, wagerStep } = setup;
  const collection = guessCollection(collectionId);
  const adultConsent = adultActivityAllowed(state);
  if (!collection) return { setup };
  if (collection.adult && !adultConsent) return { setup: { ...setup, adultNotice: true } };

  const unfinished = state.guessGames.findLast(
    (game) =>
      game.collectionId === collectionId &&
      (game.mode ?? 'one-device') === mode &&
      !isOver(game) &&
      isOnOwnPhone(state, game),
  );
  if (unfinished) return { setup: { mode, wagerStep, gameId: unfinished.id } };
  if (wager === undefined || !wagerStep)
    return { setup: { mode, wagerStep: { collectionId, nextId: uid() } } };

  const id = wagerStep.nextId;
  return {
    setup: { mode, wagerStep, gameId: id },
    action: { type: 'GUESS_START', id, collectionId, mode, adultConsent, wager },
  };
}
