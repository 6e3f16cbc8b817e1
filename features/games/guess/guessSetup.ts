import { guessCollection } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { DeviceMode } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, StoreAction } from '@/store/actions';
import { agreedWager } from '@/store/games/gameWagers';
import { activeGuessGame } from '@/store/games/guessGame';
import { uid } from '@/store/newIds';

/** The sheets over the game's rules: the choice of a collection, and one more for each optional field that is set. */
export type GuessSetup = {
  mode: DeviceMode;
  /** The question about a wager. `nextId` is the id of the game to start, so that two taps start only one game. */
  wagerStep?: { collectionId: string; nextId: string };
  adultNotice?: boolean;
  gameId?: string;
};

/**
 * The next step after the person has chosen a collection: the unfinished game, if there is one, or else the question
 * about a wager. When that is answered, the next step is a new game.
 *
 * @param queued the actions that haven't reached the server yet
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
  // A new game on two phones is in the state only when the server has it. Until then it is only in `queued`.
  const left = queued.flatMap((action) => (action.type === 'GUESS_CLOSE' ? action.id : []));
  const unfinished =
    open ??
    queued
      .filter((action) => action.type === 'GUESS_START')
      .find(
        (start) => start.collectionId === collectionId && start.mode === mode && !left.includes(start.id),
      );
  if (unfinished) {
    // If the person has chosen the same wager as the partner's invitation, they join it without being asked again.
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
