import { withTimeZone } from '@/domain/base/localTime';
import type { Database, Services } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { perspectiveOf } from './changePair';
import { completeAction } from './incomingAction';
import { type Brought, broughtBy, broughtTo, copyIn } from './newlyMet';
import type { PairTurn } from './pairTurn';
import { sharedOf, stateFor } from './sharedState';
import { changeState, loadState } from './stateStore';

/**
 * Whoever has invited somebody may have written a note in a tunnel. It arrives when the other one is there, and was made before: so
 * it doesn't count as done between the two, and belongs to what they had as well.
 */

/** Clocks that are wrong by more than this tell nothing. */
const LONGEST_TUNNEL = 7 * 24 * 60 * 60_000;

/** The copy of what they had, if the action was done by then. */
export async function copyFromBefore(
  database: Database,
  { membership }: PairTurn,
  { to, now = Number.POSITIVE_INFINITY }: StoreAction,
): Promise<string | undefined> {
  const { livedBy, slot, stateId } = membership;
  // Whoever has done something there keeps the state that is in use. And a phone that knows of the other one says so.
  if (livedBy === null || livedBy === slot || to !== undefined) return undefined;
  const { at = 0 } = await broughtTo(database, stateId);
  if (now >= at || now < at - LONGEST_TUNNEL) return undefined;
  const copy = await copyIn(database, membership);
  return copy?.host === slot ? copy.id : undefined;
}

export async function doThereAsWell(
  services: Services,
  turn: PairTurn,
  copyId: string,
  action: StoreAction,
): Promise<void> {
  const { account, membership, stored } = turn;
  const copy = await loadState(services.database, copyId);
  if (!copy) return;
  const { database } = services;
  const { slot, stateId } = membership;
  const alone = { ...perspectiveOf(services, turn), profiles: { [slot]: account.profile } };
  let theirs: Brought[typeof slot] | undefined;
  await changeState(database, copy, stored.revision, (shared) =>
    withTimeZone(account.profile.timezone, () => {
      const state = stateFor(shared, alone);
      const next = sharedOf(shared, reducer(state, completeAction(state, copy.dialogue, action)));
      theirs = broughtBy(undefined, next);
      return next;
    }),
  );
  // Or the other one would take it along as something of their own.
  const brought = { ...(await broughtTo(database, stateId)), [slot]: theirs };
  await database.query('UPDATE pair_states SET brought = $2 WHERE id = $1', [
    stateId,
    JSON.stringify(brought),
  ]);
}
