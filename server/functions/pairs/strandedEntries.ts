import { isRecord } from '@/domain/base/shapes';
import type { Person } from '@/domain/records/pairState';
import type { Database } from '@/server/functions/services';
import { isPrivateTo } from './belongings';
import { nextRevision, raiseRevision } from './revisions';

type Row = {
  pair_id: string;
  state_id: string;
  revision: number;
  slot: Person;
  field: string;
  content: string;
};

/**
 * Whoever leaves a pair whose state can't be read leaves their private notes and dates in it. This takes them out
 * of all such states. It goes by the stored lists, since the rest of the state may still be unreadable.
 */
export async function deleteStrandedEntries(database: Database, userId: string, now: number): Promise<void> {
  const rows = await database.query<Row>(
    `SELECT pair_id, state_fields.state_id, revision, field, content,
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pair_states JOIN pair_revisions USING (pair_id) JOIN state_fields ON state_id = pair_states.id
     WHERE $1 IN (me_id, partner_id) AND field IN ('notes', 'sharedEvents')`,
    [userId],
  );
  const raised = new Set<string>();
  for (const { pair_id: pairId, state_id: stateId, revision: from, slot, field, content } of rows) {
    const entries = listIn(content);
    const kept = entries.filter((entry) => !(isRecord(entry) && isPrivateTo(slot)(entry)));
    if (kept.length === entries.length) continue;
    // A server that remembers the state would write them back with the next change.
    if (!raised.has(pairId)) await raiseRevision(database, pairId, { from, to: nextRevision(from, now) });
    raised.add(pairId);
    await database.query('UPDATE state_fields SET content = $3 WHERE state_id = $1 AND field = $2', [
      stateId,
      field,
      JSON.stringify(kept),
    ]);
  }
}

function listIn(content: string): unknown[] {
  try {
    const value = JSON.parse(content);
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}
