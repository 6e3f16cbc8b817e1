import { useHasPartner } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { useApp } from '@/store/storeContext';

/**
 * The state in which a screen looks for a session to continue. If the partner has left, it lacks the sessions that only
 * they have answered: an answer given there would reveal theirs. So this person's answer begins a new session.
 */
export function useResumable(): PairState {
  const { state } = useApp();
  if (useHasPartner()) return state;
  const scenarioSessions = state.scenarioSessions.filter(({ answers }) =>
    Object.values(answers).every((given) => given[state.activePerson] || !(given.me || given.partner)),
  );
  return { ...state, scenarioSessions };
}
