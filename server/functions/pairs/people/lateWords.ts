import { callerAccount, type Membership, membershipColumns } from '@/server/functions/accounts';
import { withPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { memoryOf } from '@/server/functions/pairs/state/pairMemory';
import { isOutdated } from '@/server/functions/pairs/state/revisions';
import { loadState } from '@/server/functions/pairs/state/stateStore';
import { Refusal } from '@/server/functions/refusal';
import type { Caller, Database, Services } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';
import { inOtherSlots } from '@/store/otherSlots';

/**
 * Words that arrive after two have parted. Anna writes to Boris without a connection, and when her phone has one again,
 * the two aren't together any more. Her message belongs into the pair that they had, where both find it if they ever go
 * on there. What somebody has said to themselves may also arrive late, when they aren't alone any more.
 *
 * If Anna has left, Boris is still there and reads what arrives. But nobody may write to a partner whom they have left.
 * So a message only counts if it was made before they parted and arrives soon after, and Boris gets no notice of it.
 * The time at which it was made comes from her phone and may be invented. So it also has to come from a phone on which
 * she was signed in before they parted, and not from the one on which she left. A phone lets nobody leave before it has
 * sent everything, so whatever comes from that one was written later.
 */

/** How late something may arrive from a phone that had no connection, in milliseconds. */
export const LONGEST_DELAY = 7 * 24 * 60 * 60_000;

/**
 * Runs `work` for a message that somebody wrote in a pair in which they aren't any more: on that pair or, if they are
 * with the same partner again, on their present one. Phones send such a message as `past_action`.
 *
 * @param pairId the pair in which they wrote it
 * @param work gets the action as it has to be done there. It runs again if somebody else changes that pair meanwhile
 */
export async function withLeftPair(
  services: Services,
  caller: Caller,
  pairId: string,
  action: StoreAction,
  work: (turn: PairTurn, said: StoreAction) => Promise<unknown>,
): Promise<void> {
  const { database, now } = services;
  if (action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND') throw new Refusal('PAIR_CHANGED');
  const { from } = action.message;
  const isBack = await withPair(services, caller.id, async (_, turn) => {
    if (!turn?.membership.partner || turn.membership.partner.id !== action.to) return false;
    // The two are together again, maybe in another pair, where "me" and "partner" may have changed places.
    await work(turn, from === turn.membership.slot ? action : inOtherSlots(action));
    return true;
  });
  if (isBack) return;
  await memoryOf(database).inTurn(pairId, async () => {
    for (;;) {
      const left = await readLeftPair(database, caller, pairId);
      if (!left || !mayStillSay(left, action, now())) throw new Refusal('PAIR_CHANGED');
      const account = await callerAccount(database, caller.id, now());
      const stored = await loadState(database, left.stateId);
      if (stored?.revision !== left.revision) continue;
      const membership: Membership = { ...left, partner: null, invitation: null, mayReturn: false };
      try {
        await work({ account, membership, stored, afterwards: [] }, action);
        return;
      } catch (error) {
        if (!isOutdated(error)) throw error;
      } finally {
        memoryOf(database).tidy();
      }
    }
  });
}

/** A pair that somebody has left. `slot` tells whether they were "me" or "partner" there. */
type LeftPair = Omit<Membership, 'partner' | 'invitation' | 'mayReturn'> & {
  /** The person was alone in this pair, and it is kept for their return. */
  waits: boolean;
  /** When the two parted, whoever of them left. Null if that wasn't noted, as by `abandonPair`. */
  leftAt: number | null;
  /**
   * Whether the request comes from a phone that was signed in before `leftAt`, and isn't the one that was used for
   * leaving. Only such a phone can still have messages from before: nobody can leave on one that has something to send.
   */
  isOfAnotherPhone: boolean;
};

async function readLeftPair(
  database: Database,
  { id: userId, sessionId }: Caller,
  pairId: string,
): Promise<LeftPair | undefined> {
  const [pair] = await database.query<LeftPair>(
    `SELECT ${membershipColumns},
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot,
       CASE WHEN me_id = $1 THEN partner_id ELSE me_id END AS companion,
       EXISTS (SELECT FROM pairs_put_aside WHERE pairs_put_aside.pair_id = pairs.id AND user_id = $1) AS waits,
       left_at AS "leftAt", left_in IS DISTINCT FROM $3 AND EXISTS (
         SELECT FROM sessions WHERE id = $3 AND created_at <= left_at) AS "isOfAnotherPhone"
     FROM pairs JOIN pair_states ON pair_states.id = state_id JOIN pair_revisions ON pair_revisions.pair_id = pairs.id
     WHERE pairs.id = $2 AND $1 IN (me_id, partner_id)
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_members.pair_id = pairs.id AND user_id = $1)`,
    [userId, pairId, sessionId],
  );
  return pair;
}

function mayStillSay(
  { waits, leftAt, isOfAnotherPhone }: LeftPair,
  { now: saidAt = Number.POSITIVE_INFINITY }: StoreAction,
  time: number,
): boolean {
  if (waits) return true;
  return isOfAnotherPhone && leftAt !== null && saidAt <= leftAt && time <= leftAt + LONGEST_DELAY;
}
