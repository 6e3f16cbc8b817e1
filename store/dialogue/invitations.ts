import type { PairState } from '../../domain/records/pairState';
import type { InvitationAction } from '../actions';

export function reduceInvitation(state: PairState, _action: InvitationAction): PairState {
  return state;
}
