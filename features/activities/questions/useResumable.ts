import { useHasPartner } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { useApp } from '@/store/storeContext';

/**
 * The state in which a screen looks for a session to continue. After the partner has left, it lacks the sessions that
 * only the partner has answered: if this person answered there, they would see the former partner's answer.
 */
export function useResumable(): PairState {
  const { state } = useApp();
  if (useHasPartner()) return state;
  const scenarioSessions = state.scenarioSessions.filter(({ answers }) =>
    Object.values(answers).every((given) => given[state.activePerson] || !(given.me || given.partner)),
  );
  return { ...state, scenarioSessions };
}
