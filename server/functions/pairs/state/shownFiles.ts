import type { Database } from '@/server/functions/services';
import { summaryOf } from './longFields';
import { hashedName } from './messageRows';
import { sectionOf } from './sections';
import type { StoredState } from './stateStore';

/** Whether the pair shows each of these files somewhere. A reference that somebody has typed as text doesn't count. */
export async function areShown(
  database: Database,
  { id, state }: Pick<StoredState, 'id' | 'state'>,
  references: string[],
): Promise<boolean> {
  if (references.length === 0) return true;
  const { messages: _, chatRead: _marks, ...fields } = state;
  // Long fields are stored in parts, and the row of each part says which files it shows.
  const short = Object.values(fields).filter((value) => !summaryOf(value));
  const shown = new Set(short.flatMap((value) => sectionOf(value).media));
  const others = references.filter((reference) => !shown.has(reference));
  if (others.length === 0) return true;
  const names = new Map(others.map((reference) => [hashedName(id, reference), reference]));
  const rows = await database.query<{ found: string }>(
    `SELECT found FROM messages CROSS JOIN unnest(names) found
       WHERE names && $2::text[] AND found = ANY($2::text[])
     UNION SELECT found FROM state_fields CROSS JOIN json_array_elements_text(files::json) found
       WHERE state_id = $1 AND files IS NOT NULL AND found = ANY($3::text[])`,
    [id, [...names.keys()], others],
  );
  return new Set(rows.map(({ found }) => names.get(found) ?? found)).size === others.length;
}
