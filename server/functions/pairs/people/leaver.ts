import { withTimeZone } from '@/domain/base/localTime';
import { otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { perspectiveOf } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import { Missing } from '@/server/functions/pairs/state/reading';
import { type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import type { Services } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { endDatesLeftBehind } from '@/store/dates/dateSessions';
import { withoutOpenCalls } from '@/store/dialogue/invitations';
import { withoutCards } from '@/store/notes/sharedNotes';
import { reducer } from '@/store/reducer';
import { type Belongings, withoutBelongings } from './belongings';

/** What becomes of a pair's state when one of the two leaves it and the other one stays. */

/**
 * The state without what the leaver takes along, and without all that would wait there for a person who has gone.
 *
 * @param turn of the leaver
 * @param formerName stands from now on under what the leaver has written; none for an account that is deleted
 */
export function withoutLeaver(
  services: Services,
  turn: PairTurn,
  state: SharedState,
  belongings: Belongings,
  formerName?: string,
): SharedState {
  const { slot } = turn.membership;
  const left = orDamaged(() => {
    const others = withoutPlans(withoutBelongings(state, slot, 'own'), slot);
    return withoutCards(others, belongings.notes ?? []);
  });
  return withGamesEnded(services, turn, {
    ...left,
    formerNames: { ...left.formerNames, [slot]: formerName },
  });
}

/**
 * Takes out the leaver's mood, and the secret dates to which nobody is invited yet, whoever of the two has planned
 * them. Ends the open proposals of what the two could do together, since these were made for the moods of both.
 */
function withoutPlans(state: SharedState, slot: Person): SharedState {
  return {
    ...state,
    dateSurprises: state.dateSurprises.filter(({ notifiedAt }) => notifiedAt !== undefined),
    moods: { ...state.moods, [slot]: null },
    moodProposals: state.moodProposals.map((proposal) =>
      proposal.status === 'pending' || proposal.status === 'accepted'
        ? { ...proposal, status: 'expired' }
        : proposal,
    ),
  };
}

/**
 * Ends the games on two phones, the open invitations and the dates that are under way. They would wait for a move for
 * ever, and stand in the way of new ones. Nobody wins, owes a wish or is paid.
 */
function withGamesEnded(services: Services, turn: PairTurn, shared: SharedState): SharedState {
  const { account, membership } = turn;
  // The games end in the name of the one who stays, since the other one has gone.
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
    // A game that can't be read is left as it is, so that it keeps nobody from leaving.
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
