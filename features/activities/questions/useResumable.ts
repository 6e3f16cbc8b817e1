import { useHasPartner } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { useApp } from '@/store/storeContext';

/**
 * The pair as a screen looks through it for a session to go on with. Who has left may have given answers that the other
 * one hasn't seen. One's own answer would open them, so one's next answer begins a session of its own.
 */
export function useResumable(): PairState {
  const { state } = useApp();
  if (useHasPartner()) return state;
  const scenarioSessions = state.scenarioSessions.filter(({ answers }) =>
    Object.values(answers).every((given) => given[state.activePerson] || !(given.me || given.partner)),
  );
  return { ...state, scenarioSessions };
}
