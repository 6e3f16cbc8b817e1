import type { PairState } from '@/domain/records/pairState';
import type { Call } from '@/server/functions/operation';
import { planChange, storeChange } from '@/server/functions/pairs/changePair';
import { becoming } from '@/server/functions/pairs/people/deeds';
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
    // From now on the state is the common past of the two, as if both had done something there.
    const changed = await storeChange(services, turn, planned, becoming(turn.membership, 'common'));
    return snapshot(services, account, changed);
  });
}
