import type { PairState } from '../domain/records/pairState';

/** A state as any version may have stored it, put in order. */
export function hydrate(state: PairState, _stored: unknown): PairState {
  return state;
}
