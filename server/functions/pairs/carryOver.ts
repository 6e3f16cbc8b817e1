import { dialogueEventKey } from '@/domain/dialogue/messages';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import type { Database } from '@/server/functions/services';
import { orDamaged } from './damage';
import { FOR_EVER, wantedUntil } from './dialogue';
import {
  type FieldRows,
  fieldChange,
  fieldColumns,
  fieldStatements,
  readFields,
  summaryNow,
  viewsOf,
  withFields,
} from './fieldRows';
import { isHole, isLong } from './longFields';
import { namesColumn, wordsColumn } from './messageRows';
import { newSharedState, type SharedState } from './sharedState';

/**
 * The layout of the rows that this version writes. Beside the records stands what follows from them: by which words and
 * names a message is found, and what each partner gets to see of a long field. Whoever changes such a rule raises this, or
 * the old one goes on for all that is stored. Tests raise it.
 */
export const layout = { current: 2 };

/** From this one on, long fields lie in parts. */
const IN_PARTS = 1;

/**
 * Adds to the rows of an earlier version what this one goes by. It happens when a state is asked for, to one state
 * after the other and in small portions, since an instance has little memory. Of several instances one does it, and
 * the others wait.
 */
export function carryOver(database: Database, stateId: string): Promise<void> {
  return database.transaction(async (db) => {
    const [row] = await db.query<{ layout: number }>(
      'SELECT layout FROM pair_states WHERE id = $1 FOR UPDATE',
      [stateId],
    );
    if (!row || row.layout >= layout.current) return;
    if (row.layout < IN_PARTS) await divideFields(db, stateId);
    else await sumUpFields(db, stateId);
    await describeMessages(db, stateId);
    await db.query('UPDATE pair_states SET layout = $2 WHERE id = $1', [stateId, layout.current]);
  });
}

async function divideFields(database: Database, stateId: string) {
  const contentOf = async (field: string) => {
    const [row] = await database.query<{ content: string }>(
      'SELECT content FROM state_fields WHERE state_id = $1 AND field = $2',
      [stateId, field],
    );
    return row?.content ?? '';
  };
  const rows = await database.query<{ field: string }>('SELECT field FROM state_fields WHERE state_id = $1', [
    stateId,
  ]);
  const state: Record<string, unknown> = { ...newSharedState(0) };
  const long: string[] = [];
  for (const { field } of rows) {
    const content = await contentOf(field);
    const isOne = isLong(field, content);
    if (isOne) long.push(field);
    // What others see of a long field follows from that one alone.
    state[field] = isOne ? (content.startsWith('[') ? [] : {}) : orDamaged(() => JSON.parse(content));
  }
  for (const field of long) {
    const content = await contentOf(field);
    const change = orDamaged(() => {
      const value = JSON.parse(content);
      const whole = { ...state, [field]: value } as unknown as SharedState;
      return fieldChange(field, undefined, value, viewsOf(whole, { me: new Map(), partner: new Map() }));
    });
    await database.atOnce(fieldStatements(stateId, [change], 0));
  }
}

async function sumUpFields(database: Database, stateId: string) {
  const [row] = await database.query<FieldRows>(`SELECT ${fieldColumns}`, [stateId, -1]);
  const state = orDamaged(() => withFields(undefined, row as FieldRows));
  for (const [field, hole] of Object.entries(state)) {
    if (!isHole(hole)) continue;
    const { read } = await readFields(database, { id: stateId, state }, [field]);
    const views = viewsOf({ ...state, ...read }, { me: new Map(), partner: new Map() });
    const summary = orDamaged(() => summaryNow(field, read[field as keyof SharedState] as object, views));
    // The content is as it was, and so is its revision: other instances may know it already.
    await database.query(
      "UPDATE state_fields SET summary = $3 WHERE state_id = $1 AND field = $2 AND part = ''",
      [stateId, field, JSON.stringify(summary)],
    );
  }
}

const PORTION = 1000;

type Row = { position: number; content: string } & Record<`seen_by_${Person}`, string | null>;

async function describeMessages(database: Database, stateId: string) {
  const events = new Map<string, number[]>();
  for (let rows: Row[] = [], last = Number.MIN_SAFE_INTEGER; ; last = rows.at(-1)?.position ?? last) {
    rows = await database.query<Row>(
      `SELECT position, content, seen_by_me, seen_by_partner FROM messages
       WHERE state_id = $1 AND position > $2 AND content <> '' ORDER BY position LIMIT ${PORTION}`,
      [stateId, last],
    );
    if (rows.length === 0) break;
    const messages = rows.map(({ content }) => orDamaged((): ChatMessage => JSON.parse(content)));
    const until = messages.map((message, place) => {
      const key = dialogueEventKey(message);
      const { position = 0, seen_by_me: me, seen_by_partner: partner } = rows[place] ?? {};
      if (key !== null) events.set(key, [...(events.get(key) ?? []), position]);
      const marks = (version: string | null | undefined) => (version ? { [message.id]: version } : {});
      return wantedUntil(message, { me: marks(me), partner: marks(partner) });
    });
    await database.query(
      `UPDATE messages SET wanted_until = row.until, words = row.words, names = string_to_array(row.names, ' ')
       FROM unnest($2::bigint[], $3::bigint[], $4::text[], $5::text[]) AS row (position, until, names, words)
       WHERE state_id = $1 AND messages.position = row.position`,
      [
        stateId,
        rows.map(({ position }) => position),
        until,
        messages.map((message) => namesColumn(stateId, message)),
        messages.map(wordsColumn),
      ],
    );
  }

  const rivals = [...events.values()].filter(({ length }) => length > 1).flat();
  if (rivals.length === 0) return;
  await database.query(
    'UPDATE messages SET wanted_until = $3 WHERE state_id = $1 AND position = ANY($2::bigint[])',
    [stateId, rivals, FOR_EVER],
  );
}
