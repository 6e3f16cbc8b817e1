import { withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import { perspectiveOf } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Missing } from '@/server/functions/pairs/state/reading';
import { type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import type { Services } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { endDatesLeftBehind } from '@/store/dates/dateSessions';
import { withoutOpenCalls } from '@/store/dialogue/invitations';
import { reducer } from '@/store/reducer';

/**
 * Ends the games for two phones, all invitations and the dates that are under way when one of the two leaves the pair: they
 * would wait for a move for ever, and stand in the way of every new one. Nobody wins, owes a wish or is paid.
 */
export function endWhatWaits(services: Services, turn: PairTurn, shared: SharedState): SharedState {
  const { account, membership } = turn;
  // In the name of who stays: that of the other one is going to be gone.
  const perspective = { ...perspectiveOf(services, turn), slot: otherPerson(membership.slot) };
  try {
    return withTimeZone(account.profile.timezone, () => {
      let state = stateFor(shared, perspective);
      const now = services.now();
      for (const action of closings(shared, now)) state = reducer(state, action);
      return sharedOf(shared, endDatesLeftBehind(withoutOpenCalls(state, now), now));
    });
  } catch (error) {
    if (error instanceof Missing) throw error;
    // Only logged: a pair that is left as damaged keeps the person's private entries, and no game is worth that.
    services.log(`The games of a pair that somebody leaves could not be ended: ${error}`);
    return shared;
  }
}

function closings({ tableGames, guessGames }: SharedState, now: number): StoreAction[] {
  const tables = tableGames.filter(
    ({ mode, status }) => mode === 'two-devices' && (status === 'invited' || status === 'playing'),
  );
  const guesses = guessGames.filter(({ mode, endedAt }) => mode === 'two-devices' && endedAt === undefined);
  return [
    ...tables.map(({ id }) => ({ type: 'TABLE_GAME_CLOSE', id, discard: true, now }) as const),
    ...guesses.map(({ id }) => ({ type: 'GUESS_CLOSE', id, now }) as const),
  ];
}
