import { withTimeZone } from '@/domain/base/localTime';
import type { Database, Services, Statement } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { perspectiveOf } from './changePair';
import { completeAction } from './incomingAction';
import { broughtBy, broughtTo, copyIn } from './newlyMet';
import type { PairTurn } from './pairTurn';
import { sharedOf, stateFor } from './sharedState';
import { loadState, plan, reading, storing } from './stateStore';

/**
 * Whoever has invited somebody may have written a note in a tunnel. It arrives when the other one is there, and was made before: so
 * it doesn't count as done between the two, and belongs to what they had as well.
 */

/** Clocks that are wrong by more than this tell nothing. */
const LONGEST_TUNNEL = 7 * 24 * 60 * 60_000;

/** Does it there as well, if it was done by then. What is answered has to be written together with the action. */
export async function doneBefore(
  services: Services,
  turn: PairTurn,
  action: StoreAction,
  revision: number,
): Promise<Statement[] | undefined> {
  const { database } = services;
  const { account, membership } = turn;
  const { slot, stateId } = membership;
  const copyId = await copyFromBefore(database, turn, action);
  const copy = copyId && (await loadState(database, copyId));
  if (!copy) return undefined;
  const alone = { ...perspectiveOf(services, turn), profiles: { [slot]: account.profile } };
  const { planned, theirs } = await reading(database, copy, () => {
    const next = withTimeZone(account.profile.timezone, () => {
      const state = stateFor(copy.state, alone);
      return sharedOf(copy.state, reducer(state, completeAction(state, copy.dialogue, action)));
    });
    return { planned: plan(copy, next, revision), theirs: broughtBy(undefined, next) };
  });
  // Or the other one would take it along as something of their own.
  const brought = { ...(await broughtTo(database, stateId)), [slot]: theirs };
  return [
    ...storing(copy, planned),
    ['UPDATE pair_states SET brought = $2 WHERE id = $1', [stateId, JSON.stringify(brought)]],
  ];
}

/** The copy of what they had, if the action was done by then. */
async function copyFromBefore(
  database: Database,
  { membership }: PairTurn,
  { to, now = Number.POSITIVE_INFINITY }: StoreAction,
): Promise<string | undefined> {
  const { livedBy, slot, stateId, companion } = membership;
  // Whoever has done something there keeps the state that is in use. And a phone that knows of the other one says so.
  if (livedBy === null || livedBy === slot || to === companion) return undefined;
  const { at = 0 } = await broughtTo(database, stateId);
  if (now >= at || now < at - LONGEST_TUNNEL) return undefined;
  const copy = await copyIn(database, membership);
  return copy?.host === slot ? copy.id : undefined;
}
