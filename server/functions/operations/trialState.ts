import type { PairState } from '@/domain/records/pairState';
import type { Call } from '@/server/functions/operation';
import { planChange, storeChange } from '@/server/functions/pairs/changePair';
import { becomingPast } from '@/server/functions/pairs/people/newlyMet';
import { Refusal } from '@/server/functions/refusal';
import { snapshot } from '@/server/functions/snapshot';
import { withOwnPair } from './state';

/** Puts a state in the place of the pair's own, as it is. For trying things out and for tests. */
export function trialState(call: Call) {
  const { services, body } = call;
  if (!services.settings.trials) throw new Refusal('INVALID_OPERATION');
  return withOwnPair(call, async (account, turn) => {
    const planned = await planChange(services, turn, (current) => ({
      ...current,
      ...(body.state as Partial<PairState>),
    }));
    const { pairId, stateId } = turn.membership;
    // From now on the state is kept for these two, also if they part: see `newlyMet.ts`.
    const changed = await storeChange(services, turn, planned, becomingPast(pairId, stateId));
    return snapshot(services, account, changed);
  });
}
