import { dialogueEventKey } from '@/domain/dialogue/messages';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import type { Database } from '@/server/functions/services';
import { orDamaged } from './damage';
import { FOR_EVER, wantedUntil } from './dialogue';
import { fieldChange, fieldStatements, viewsOf } from './fieldRows';
import { isLong } from './longFields';
import { namesColumn, wordsColumn } from './messageRows';
import type { SharedState } from './sharedState';

/** The layout of the rows that this version writes. */
export const LAYOUT = 1;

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
    if (!row || row.layout >= LAYOUT) return;
    await divideFields(db, stateId);
    await nameMessages(db, stateId);
    await db.query('UPDATE pair_states SET layout = $2 WHERE id = $1', [stateId, LAYOUT]);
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
  const state: Record<string, unknown> = {};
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

const PORTION = 1000;

type Row = { position: number; content: string } & Record<`seen_by_${Person}`, string | null>;

async function nameMessages(database: Database, stateId: string) {
  const events = new Map<string, number[]>();
  type Texts = (string | null)[];
  const save = (positions: number[], until: (number | null)[], names: Texts, words: Texts) =>
    database.query(
      `UPDATE messages SET wanted_until = row.until, words = coalesce(row.words, messages.words),
         names = coalesce(string_to_array(row.names, ' '), messages.names)
       FROM unnest($2::bigint[], $3::bigint[], $4::text[], $5::text[]) AS row (position, until, names, words)
       WHERE state_id = $1 AND messages.position = row.position`,
      [stateId, positions, until, names, words],
    );

  for (let rows: Row[] = [], last = Number.MIN_SAFE_INTEGER; ; last = rows.at(-1)?.position ?? last) {
    rows = await database.query<Row>(
      `SELECT position, content, seen_by_me, seen_by_partner FROM messages
       WHERE state_id = $1 AND position > $2 ORDER BY position LIMIT ${PORTION}`,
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
    const names = messages.map((message) => namesColumn(stateId, message));
    const words = messages.map(wordsColumn);
    await save(
      rows.map(({ position }) => position),
      until,
      names,
      words,
    );
  }

  const rivals = [...events.values()].filter(({ length }) => length > 1).flat();
  if (rivals.length === 0) return;
  await save(
    rivals,
    rivals.map(() => FOR_EVER),
    rivals.map(() => null),
    rivals.map(() => null),
  );
}
