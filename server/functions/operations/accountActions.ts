import { readAccount } from '@/server/functions/accounts';
import type { Operation } from '@/server/functions/operation';
import { forgetState, readPair } from '@/server/functions/pairs/changePair';
import { deleteAccount, removeFiles } from '@/server/functions/pairs/people/deletion';
import { abandonPair, leavePair, prepareHomes } from '@/server/functions/pairs/people/leaving';
import { homesOf, isHosts } from '@/server/functions/pairs/people/places';
import { DamagedState } from '@/server/functions/pairs/state/damage';
import { holdPair, untilUpToDate } from '@/server/functions/pairs/state/revisions';
import { Refusal } from '@/server/functions/refusal';
import { requestIdIn } from '@/server/functions/requestBody';
import type { Database, Services } from '@/server/functions/services';

/**
 * Leaving the pair and deleting the account. Both begin with a look at what they would do, and both work also when the
 * state of the pair is damaged.
 */

const DAY = 86_400_000;
const words: Record<string, unknown> = { leave: 'покинуть', delete: 'удалить' };

export const accountActionPreview: Operation<'account_action_preview'> = async ({ services, caller }) => {
  const { membership } = await readAccount(services.database, caller.id, services.now());
  if (!membership)
    return { revision: 0, canLeave: false, deletesShared: false, hasShared: false, hasPartner: false };
  const { pairId, membersRevision: revision, partner, stage, slot } = membership;
  const hasPartner = partner !== null;
  const hasShared = stage === 'common';
  const plan = { pairId, revision, canLeave: hasPartner, deletesShared: !hasPartner, hasShared, hasPartner };
  if (!hasPartner || !isHosts(membership)) return plan;
  const isHost = slot === 'me';
  const [home] = isHost ? await homesOf(services.database, caller.id, pairId) : [];
  return { ...plan, isNew: stage === 'met', isHost, staysHere: home?.pairId === pairId };
};

const whenDamaged =
  <Result>({ log }: Services, instead: () => Promise<Result>) =>
  (error: unknown) => {
    if (!(error instanceof DamagedState)) throw error;
    log(`Somebody wants to leave a pair whose state is damaged: ${error.message}`);
    return instead();
  };

export const accountAction: Operation<'account_action'> = async ({ services, caller, body }) => {
  const { database, now } = services;
  const { action, word, pairId, revision } = body;
  const requestId = requestIdIn(body);
  if (typeof action !== 'string' || !Object.hasOwn(words, action) || words[action] !== word) {
    throw new Refusal('INVALID_REQUEST');
  }

  const carryOut = async ({ isDamaged }: { isDamaged: boolean }) => {
    const { membership: known } = await readAccount(database, caller.id, now());
    if (known) {
      await prepareHomes(database, [caller.id, known.partner?.id ?? caller.id]);
      forgetState(database, known.stateId);
    }
    return database.transaction(async (db) => {
      // Locks the pair before it is read. Otherwise a partner who changes it all the time could make every attempt to
      // leave fail.
      if (known) await holdPair(db, known.pairId);
      const { account, turn } = isDamaged
        ? { account: await readAccount(db, caller.id, now()), turn: null }
        : await readPair({ ...services, database: db }, caller.id);
      const { membership } = account;
      const asPlanned =
        (pairId ?? null) === (membership?.pairId ?? null) && revision === (membership?.membersRevision ?? 0);
      if (!asPlanned || (action === 'leave' && !membership?.partner)) {
        throw new Refusal('ACCOUNT_PLAN_CHANGED');
      }
      await db.query('DELETE FROM account_requests WHERE carried_out_at < $1', [now() - DAY]);
      await db.query(
        `INSERT INTO account_requests (id, user_id, carried_out_at) VALUES ($1, $2, $3)
         ON CONFLICT (user_id, id) DO UPDATE SET carried_out_at = excluded.carried_out_at`,
        [requestId, caller.id, now()],
      );
      if (!turn && membership?.partner) await abandonPair(services, db, account, membership);
      if (action === 'delete') return deleteAccount(services, db, account, turn);
      if (turn) await leavePair(services, db, turn, false);
    });
  };
  await untilUpToDate(() => carryOut({ isDamaged: false }))
    .catch(whenDamaged(services, () => untilUpToDate(() => carryOut({ isDamaged: true }))))
    .catch(async (error) => {
      // The same request may come again after it was carried out: the person has pressed twice, the answer got lost, or
      // the storage has failed to remove the files. Their account may be deleted by now, but their token still proves
      // who they are.
      const again = error instanceof Refusal && (await isCarriedOut(database, caller.id, requestId, action));
      if (!again) throw error;
    });
  await removeFiles(services, caller.id);
  return {};
};

/**
 * Whether this request was carried out before. For a deletion the user has to be gone: the same id may have been used
 * for leaving, which deletes nobody.
 */
async function isCarriedOut(database: Database, userId: string, requestId: string, action: string) {
  const found = await database.query(
    `SELECT FROM account_requests WHERE id = $1 AND user_id = $2
       AND ($3 = 'leave' OR NOT EXISTS (SELECT FROM users WHERE id = $2))`,
    [requestId, userId, action],
  );
  return found.length > 0;
}
