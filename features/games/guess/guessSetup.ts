import { guessCollection } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { DeviceMode } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, StoreAction } from '@/store/actions';
import { agreedWager } from '@/store/games/gameWagers';
import { activeGuessGame } from '@/store/games/guessGame';
import { uid } from '@/store/newIds';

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
 *
 * @param queued what has not reached the server yet
 */
export function startGuess(
  state: PairState,
  setup: GuessSetup,
  collectionId: string,
  wager?: string,
  queued: readonly StoreAction[] = [],
): { setup: GuessSetup; action?: ActionOf<'GUESS_START' | 'GUESS_JOIN'> } {
  const { mode, wagerStep } = setup;
  const collection = guessCollection(collectionId);
  const adultConsent = adultActivityAllowed(state);
  if (!collection) return { setup };
  if (collection.adult && !adultConsent) return { setup: { ...setup, adultNotice: true } };

  const open = activeGuessGame(state, collectionId, mode);
  // An invitation that waits for the connection doesn't show in the state yet.
  const left = queued.flatMap((action) => (action.type === 'GUESS_CLOSE' ? action.id : []));
  const unfinished =
    open ??
    queued
      .filter((action) => action.type === 'GUESS_START')
      .find(
        (start) => start.collectionId === collectionId && start.mode === mode && !left.includes(start.id),
      );
  if (unfinished) {
    // Somebody who has just agreed to the partner's invitation needn't be asked again.
    const invited = open?.stage === 'invited' && open.first !== state.activePerson;
    const joins = invited && wager !== undefined && agreedWager(wager) === open.wager;
    return {
      setup: { mode, wagerStep, gameId: unfinished.id },
      ...(joins && { action: { type: 'GUESS_JOIN', id: open.id, adultConsent } }),
    };
  }
  if (wager === undefined || !wagerStep)
    return { setup: { mode, wagerStep: { collectionId, nextId: uid() } } };

  const id = wagerStep.nextId;
  return {
    setup: { mode, wagerStep, gameId: id },
    action: { type: 'GUESS_START', id, collectionId, mode, adultConsent, wager },
  };
}
