import { callerAccount, type Membership } from '@/server/functions/accounts';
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
 * What somebody has said without a connection to one with whom they aren't any more, when it arrived, or to themselves. It belongs
 * into that past, where a return would find it. The former partner may still be there: so it has to have been said before the
 * two have parted, it has to come soon, and nobody gets a notice.
 *
 * When it was said, only the phone knows, and somebody could send by hand what they think of later. So it has to come from a
 * phone that was signed in by then, and not from the one on which they have left: nobody leaves while something is waiting.
 */

export const SOON = 7 * 24 * 60 * 60_000;

type Row = Pick<Membership, 'slot' | 'revision' | 'companion'> & {
  state_id: string;
  members_revision: number;
  lived_by: Membership['doneBy'];
  left_at: number | null;
  waits: boolean;
  was_elsewhere: boolean;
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
      const { state_id: stateId, members_revision: membersRevision, lived_by: doneBy } = past;
      const { slot, revision, companion } = past;
      const account = await callerAccount(database, caller.id, now());
      const stored = await loadState(database, stateId);
      if (stored?.revision !== revision) continue;
      const membership: Membership = {
        ...{ pairId, slot, revision, membersRevision, stateId, companion, doneBy },
        ...{
          dueAt: null,
          partner: null,
          invitation: null,
          isClosed: false,
          mayReturn: false,
          metAt: null,
        },
      };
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
): Promise<Row | undefined> {
  const [past] = await database.query<Row>(
    `SELECT state_id, revision, members_revision, lived_by, left_at,
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot,
       CASE WHEN me_id = $1 THEN partner_id ELSE me_id END AS companion,
       EXISTS (SELECT FROM pairs_put_aside WHERE pairs_put_aside.pair_id = pairs.id AND user_id = $1) AS waits,
       left_in IS DISTINCT FROM $3 AND EXISTS (SELECT FROM sessions WHERE id = $3 AND created_at <= left_at) AS was_elsewhere
     FROM pairs JOIN pair_states ON pair_states.id = state_id JOIN pair_revisions ON pair_revisions.pair_id = pairs.id
     WHERE pairs.id = $2 AND $1 IN (me_id, partner_id)
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_members.pair_id = pairs.id AND user_id = $1)`,
    [userId, pairId, sessionId],
  );
  return past;
}

/** Where a past waits for somebody, nobody else is there. */
function mayStillSay(
  { waits, left_at: leftAt, was_elsewhere: wasElsewhere }: Row,
  { now = Number.POSITIVE_INFINITY }: StoreAction,
  time: number,
): boolean {
  return waits || (wasElsewhere && leftAt !== null && now <= leftAt && time <= leftAt + SOON);
}
