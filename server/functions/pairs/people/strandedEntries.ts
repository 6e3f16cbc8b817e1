import { fieldsOf } from '@/domain/base/shapes';
import type { Person } from '@/domain/records/pairState';
import type { Summary } from '@/server/functions/pairs/state/longFields';
import { wholeText } from '@/server/functions/pairs/state/parts';
import { raiseStored } from '@/server/functions/pairs/state/revisions';
import type { Database } from '@/server/functions/services';
import { privateLists } from '@/store/privateEntries';
import { deleteReminderRows, remindersOf } from './planReminders';

/**
 * For somebody who deletes their account: deletes what only they could see from pairs that they have left. That is what
 * they had planned in secret there, and whatever they couldn't take along. This reads only the stored lists, since the
 * rest of a state may be damaged.
 *
 * @param lost pairs that are going to be deleted as a whole
 */
export async function deleteStrandedEntries(
  database: Database,
  userId: string,
  lost: string[],
  now: number,
): Promise<void> {
  const states = await database.query<{ pairId: string; stateId: string; revision: number; slot: Person }>(
    `SELECT pairs.id AS "pairId", state_id AS "stateId", revision,
       CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pairs JOIN pair_states ON pair_states.id = state_id JOIN pair_revisions ON pair_revisions.pair_id = pairs.id
     WHERE (me_id = $1 OR partner_id = $1) AND pairs.id <> ALL($2::uuid[])`,
    [userId, lost],
  );
  for (const state of states) {
    const { pairId, stateId, slot } = state;
    const lists = await listsWithout(database, stateId, slot);
    const reminders = await remindersOf(database, stateId, slot);
    if (lists.length + reminders.length === 0) continue;
    // Another instance may remember the deleted entries, and would write them back if it didn't have to read the state again.
    await raiseStored(database, pairId, state, now);
    for (const [field, kept] of lists) await replaceList(database, stateId, field, kept, state.revision);
    await deleteReminderRows(database, stateId, reminders, state.revision);
  }
}

type ListRow = { field: string; content: string; summary: string | null };

/** The lists in which somebody has entries of their own, each without these. */
async function listsWithout(
  database: Database,
  stateId: string,
  slot: Person,
): Promise<[field: string, kept: unknown[]][]> {
  const rows = await database.query<ListRow>(
    `SELECT field, content, summary FROM state_fields
     WHERE state_id = $1 AND field = ANY($2::text[]) AND part = ''`,
    [stateId, [...privateLists, 'dateSurprises']],
  );
  const isTheirs = (entry: unknown) => {
    const { visibility, owner, profileKey, createdBy, notifiedAt } = fieldsOf(entry);
    const isPlannedInSecret = createdBy === slot && notifiedAt === undefined;
    return (
      (visibility === 'private' && owner === slot) || profileKey === `birthday:${slot}` || isPlannedInSecret
    );
  };
  const lists: [string, unknown[]][] = [];
  for (const row of rows) {
    const entries = listIn(await contentOf(database, stateId, row));
    const kept = entries.filter((entry) => !isTheirs(entry));
    if (kept.length < entries.length) lists.push([row.field, kept]);
  }
  return lists;
}

/** A long list lies in parts, which the summary names. */
async function contentOf(
  database: Database,
  stateId: string,
  { field, content, summary }: ListRow,
): Promise<string> {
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

/**
 * Stores a list in one row, however long it is. Only a list that lies in several rows has a `summary`. A list without
 * one is read together with the state.
 */
async function replaceList(
  database: Database,
  stateId: string,
  field: string,
  list: unknown[],
  revision: number,
): Promise<void> {
  await database.query("DELETE FROM state_fields WHERE state_id = $1 AND field = $2 AND part <> ''", [
    stateId,
    field,
  ]);
  await database.query(
    'UPDATE state_fields SET content = $3, written = $4, summary = NULL WHERE state_id = $1 AND field = $2',
    [stateId, field, JSON.stringify(list), revision],
  );
}
