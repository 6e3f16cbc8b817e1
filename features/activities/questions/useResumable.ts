import { useHasPartner } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { useApp } from '@/store/storeContext';

/**
 * The state in which a screen looks for a session to go on with. It lacks those that a former partner has answered and
 * this person hasn't: one's own answer would open theirs. So that answer begins a session of its own.
 */
export function useResumable(): PairState {
  const { state } = useApp();
  if (useHasPartner()) return state;
  const scenarioSessions = state.scenarioSessions.filter(({ answers }) =>
    Object.values(answers).every((given) => given[state.activePerson] || !(given.me || given.partner)),
  );
  return { ...state, scenarioSessions };
}
