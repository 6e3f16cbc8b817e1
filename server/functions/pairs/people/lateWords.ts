import { inOtherSlots } from '@/domain/pair/otherSlots';
import { callerAccount, type Membership, membershipColumns } from '@/server/functions/accounts';
import { withPair } from '@/server/functions/pairs/changePair';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { memoryOf } from '@/server/functions/pairs/state/pairMemory';
import { isOutdated } from '@/server/functions/pairs/state/revisions';
import { loadState } from '@/server/functions/pairs/state/stateStore';
import { Refusal } from '@/server/functions/refusal';
import type { Caller, Database, Services } from '@/server/functions/services';
import type { StoreAction } from '@/store/actions';

/**
 * What somebody has said without a connection to one with whom they aren't any more, when it arrived, or to themselves. It belongs
 * into that past, where a return would find it. The former partner may still be there: so it has to have been said before the
 * two have parted, it has to come soon, and nobody gets a notice.
 *
 * When it was said, only the phone knows, and somebody could send by hand what they think of later. So it has to come from a
 * phone that was signed in by then, and not from the one on which they have left: nobody leaves while something is waiting.
 */

export const SOON = 7 * 24 * 60 * 60_000;

type LeftPast = Omit<Membership, 'partner' | 'invitation' | 'mayReturn'> & {
  leftAt: number | null;
  waits: boolean;
  wasElsewhere: boolean;
};

/**
 * Runs the work with a past in which this person isn't any more. Whoever changes it at the same time makes it run again.
 *
 * @param work gets the action as it is said there
 */
export async function withLeftPast(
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
    // The two are together again, so it is heard at once.
    await work(turn, from === turn.membership.slot ? action : inOtherSlots(action));
    return true;
  });
  if (isBack) return;
  await memoryOf(database).inTurn(pairId, async () => {
    for (;;) {
      const past = await leftPast(database, caller, pairId);
      if (!past || !mayStillSay(past, action, now())) throw new Refusal('PAIR_CHANGED');
      const account = await callerAccount(database, caller.id, now());
      const stored = await loadState(database, past.stateId);
      if (stored?.revision !== past.revision) continue;
      const membership: Membership = { ...past, partner: null, invitation: null, mayReturn: false };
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

async function leftPast(
  database: Database,
  { id: userId, sessionId }: Caller,
  pairId: string,
): Promise<LeftPast | undefined> {
  const [past] = await database.query<LeftPast>(
    `SELECT ${membershipColumns},
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot,
       CASE WHEN me_id = $1 THEN partner_id ELSE me_id END AS companion,
       EXISTS (SELECT FROM pairs_put_aside WHERE pairs_put_aside.pair_id = pairs.id AND user_id = $1) AS waits,
       left_at AS "leftAt", left_in IS DISTINCT FROM $3 AND EXISTS (
         SELECT FROM sessions WHERE id = $3 AND created_at <= left_at) AS "wasElsewhere"
     FROM pairs JOIN pair_states ON pair_states.id = state_id JOIN pair_revisions ON pair_revisions.pair_id = pairs.id
     WHERE pairs.id = $2 AND $1 IN (me_id, partner_id)
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_members.pair_id = pairs.id AND user_id = $1)`,
    [userId, pairId, sessionId],
  );
  return past;
}

/** Where a past waits for somebody, nobody else is there. */
function mayStillSay(
  { waits, leftAt, wasElsewhere }: LeftPast,
  { now = Number.POSITIVE_INFINITY }: StoreAction,
  time: number,
): boolean {
  return waits || (wasElsewhere && leftAt !== null && now <= leftAt && time <= leftAt + SOON);
}
