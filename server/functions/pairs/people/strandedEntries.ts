import { isRecord } from '@/domain/base/shapes';
import type { SharedEvent } from '@/domain/records/calendar';
import type { Person } from '@/domain/records/pairState';
import { orDamaged } from '@/server/functions/pairs/state/damage';
import type { Summary } from '@/server/functions/pairs/state/longFields';
import { emptying } from '@/server/functions/pairs/state/messageRows';
import { wholeText } from '@/server/functions/pairs/state/parts';
import { nextRevision, raiseRevision } from '@/server/functions/pairs/state/revisions';
import type { Database } from '@/server/functions/services';
import { eventGoesAlong } from './belongingRules';

type Row = {
  pairId: string;
  stateId: string;
  revision: number;
  slot: Person;
  field: string;
  content: string;
  summary: string | null;
};

/**
 * Whoever leaves a pair whose state can't be read leaves their private notes and dates in it, and earlier versions have left
 * their birthday with the partner. This takes them out of all such states. It goes by the stored lists, since the rest of the state may still be unreadable.
 *
 * @param lost pairs that are going to be deleted anyway
 */
export async function deleteStrandedEntries(
  database: Database,
  userId: string,
  lost: string[],
  now: number,
): Promise<void> {
  const states = await database.query<Omit<Row, 'field' | 'content' | 'summary'>>(
    `SELECT pair_id AS "pairId", pair_states.id AS "stateId", revision, CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pair_states JOIN pair_revisions USING (pair_id)
     WHERE (me_id = $1 OR partner_id = $1) AND lived_by IS NULL AND pair_id <> ALL($2::uuid[])`,
    [userId, lost],
  );
  for (const { pairId, stateId, revision: from, slot } of states) {
    const to = nextRevision(from, now);
    if (await deleteReminders(database, { stateId, revision: to, slot })) {
      await raiseRevision(database, pairId, { from, to });
    }
  }
  const rows = await database.query<Row>(
    `SELECT pair_id AS "pairId", pair_states.id AS "stateId", revision, field, content, summary,
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pair_states JOIN pair_revisions USING (pair_id) JOIN state_fields ON state_id = pair_states.id
     WHERE (me_id = $1 OR partner_id = $1) AND lived_by IS NULL AND pair_id <> ALL($2::uuid[])
       AND field IN ('notes', 'sharedEvents') AND part = ''`,
    [userId, lost],
  );
  const raised = new Map<string, number>();
  for (const row of rows) {
    const { pairId, stateId, revision: from, slot, field } = row;
    const entries = listIn(await contentOf(database, row));
    const kept = entries.filter(
      (entry) => !(isRecord(entry) && eventGoesAlong(entry as SharedEvent, { slot, extent: 'own' })),
    );
    if (kept.length === entries.length) continue;
    // A server that remembers the state would write them back with the next change.
    const to = raised.get(pairId) ?? nextRevision(from, now);
    if (!raised.has(pairId)) await raiseRevision(database, pairId, { from, to });
    raised.set(pairId, to);
    await database.query("DELETE FROM state_fields WHERE state_id = $1 AND field = $2 AND part <> ''", [
      stateId,
      field,
    ]);
    // Without a summary it is read with the rest, however long it is.
    await database.query(
      'UPDATE state_fields SET content = $3, written = $4, summary = NULL WHERE state_id = $1 AND field = $2',
      [stateId, field, JSON.stringify(kept), to],
    );
  }
}

/**
 * Reminders in the dialogue are one person's own, and tell what they have planned: «Кольцо для Анны» may not lie there when
 * they have gone. Those of plans that the two still share stay. Answers whether there were any.
 */
export async function deleteReminders(
  database: Database,
  { stateId, revision, slot }: { stateId: string; revision: number; slot: Person },
  shared: { id: string }[] = [],
): Promise<boolean> {
  const rows = await database.query<{ position: number; content: string }>(
    `SELECT position, content FROM messages
     WHERE state_id = $1 AND content LIKE '%"scheduledEventId":%' AND content LIKE $2`,
    [stateId, `%"notificationFor":"${slot}"%`],
  );
  const plans = new Set(shared.map(({ id }) => id));
  const gone = rows.filter(
    ({ content }) => !plans.has(orDamaged(() => JSON.parse(content).scheduledEventId)),
  );
  if (gone.length === 0) return false;
  const length = gone.reduce((sum, { content }) => sum + content.length, 0);
  await database.query(
    ...emptying(
      stateId,
      gone.map(({ position }) => position),
      revision,
    ),
  );
  await database.query(
    'UPDATE pair_states SET dialogue_revision = $2, dialogue_length = dialogue_length - $3::bigint WHERE id = $1',
    [stateId, revision, length],
  );
  return true;
}

async function contentOf(database: Database, { stateId, field, content, summary }: Row) {
  if (summary === null) return content;
  const rows = await database.query<{ part: string; content: string }>(
    "SELECT part, content FROM state_fields WHERE state_id = $1 AND field = $2 AND part <> ''",
    [stateId, field],
  );
  const contents = new Map(rows.map((row) => [row.part, row.content]));
  const { parts }: Summary = JSON.parse(summary);
  return wholeText(
    true,
    parts.map(([key]) => contents.get(key) ?? ''),
  ).join('');
}

function listIn(content: string): unknown[] {
  try {
    const value = JSON.parse(content);
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}
