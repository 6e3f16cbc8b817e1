import { invalidateAiCards } from '@/domain/ai/aiCards';
import { inOneGo } from '@/domain/base/copies';
import type { PairState } from '@/domain/records/pairState';
import { meaningOf } from './actionMeanings';
import type { StoreAction } from './actions';
import { reduceLocalGames } from './localGames';
import { recordPairActivity } from './rewards/activitySeries';
import { isAction, reducer as rootReducer } from './rootReducer';

/**
 * What phones and the server run for every action: the change itself, and what follows from any change.
 *
 * @param eventTime when the pair counts as active, if that was before `action.now`
 */
export function reducer(state: PairState, action: StoreAction, eventTime?: number): PairState {
  if (!isAction(action)) return state;
  return inOneGo(() => {
    // Here and not in the root reducer, so that each move in this batch goes through all of this function, too.
    if (action.type === 'LOCAL_GAME_ACTIONS') return reduceLocalGames(state, action.actions, reducer);
    const next = recordPairActivity(state, rootReducer(state, action), action, eventTime);
    return meaningOf(action).sources ? invalidateAiCards(state, next, action) : next;
  });
}
