import type { Account } from '@/server/functions/accounts';
import type { Call, Operation } from '@/server/functions/operation';
import { withPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Refusal } from '@/server/functions/refusal';
import { snapshot } from '@/server/functions/snapshot';

export const bootstrap: Operation<'bootstrap'> = ({ services, caller, body }) =>
  withPair(services, caller.id, async (account, turn) => {
    // What the phone has of another pair is of no use. Most phones don't name theirs, and get everything.
    const knows = turn !== null && body.pairId === turn.membership.pairId;
    return snapshot(services, account, turn, knows ? body : {});
  });

export const state: Operation<'state'> = (call) =>
  withOwnPair(call, async (account, turn) => snapshot(call.services, account, turn, call.body));

/** The phone names the pair that it means. When it is in another one by now, it has to begin anew. */
export function withOwnPair<Result>(
  { services, caller, body }: Call,
  work: (account: Account, turn: PairTurn) => Promise<Result>,
  names?: string[],
): Promise<Result> {
  const ownTurn = (account: Account, turn: PairTurn | null) => {
    const { pairId = turn?.membership.pairId } = body;
    if (!turn || pairId !== turn.membership.pairId) throw new Refusal('PAIR_CHANGED');
    return work(account, turn);
  };
  return withPair(services, caller.id, ownTurn, { sessionId: caller.sessionId, names });
}
