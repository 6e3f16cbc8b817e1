import type { Account } from '@/server/functions/accounts';
import type { Call, Operation } from '@/server/functions/operation';
import { withPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Refusal } from '@/server/functions/refusal';
import { snapshot } from '@/server/functions/snapshot';

export const bootstrap: Operation<'bootstrap'> = ({ services, caller, body }) =>
  withPair(services, caller.id, async (account, turn) => {
    // `body` tells what the phone has already. If that is the data of another pair, or none, the phone gets everything.
    const knows = turn !== null && body.pairId === turn.membership.pairId;
    return snapshot(services, account, turn, knows ? body : {});
  });

export const state: Operation<'state'> = (call) =>
  withOwnPair(call, async (account, turn) => snapshot(call.services, account, turn, call.body));

/**
 * Runs the work with the pair of the person, if it is the one that the phone names. If they are in another one by now,
 * the phone has to begin anew.
 */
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
