import { dialogueMessages } from '@/domain/dialogue/dialogueEvents';
import { dialogueEventKey } from '@/domain/dialogue/messages';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import type { Database, Statement } from '@/server/functions/services';
import { searchedWords } from '@/store/dialogue/visibleMessages';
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
import { hashedName, namesColumn } from './messageRows';
import { newSharedState, type SharedState } from './sharedState';

/**
 * The version of what the server stores beside records: the words and names by which a message is found, and what each
 * partner gets to see of a long field. Raise it whenever you change how these are worked out. Then `carryOver` works
 * them out anew for what is already stored. Tests raise it.
 */
export const layout = { current: 3 };

/** Since this version of the layout, long fields are stored in parts. */
const IN_PARTS = 1;

/**
 * A lazy backfill: when a state is asked for, adds to its rows what this version needs and earlier ones didn't write.
 * It goes in portions, since an instance has little memory and may end at any moment. Of several instances one does a
 * portion, and the others wait.
 */
export async function carryOver(database: Database, stateId: string): Promise<void> {
  while (await database.transaction((db) => carryPortion(db, stateId)));
}

type Progress = { layout: number; carried_layout: number | null; carried_to: number | null };

/** Answers whether there is more to do. */
async function carryPortion(database: Database, stateId: string): Promise<boolean> {
  const [row] = await database.query<Progress>(
    'SELECT layout, carried_layout, carried_to FROM pair_states WHERE id = $1 FOR UPDATE',
    [stateId],
  );
  if (!row || row.layout >= layout.current) return false;
  const hasBegun = row.carried_layout === layout.current && row.carried_to !== null;
  if (!hasBegun) {
    const wasWhole = row.layout < IN_PARTS && (await divideFields(database, stateId));
    if (!wasWhole) await sumUpFields(database, stateId);
  }
  const from = hasBegun ? row.carried_to : Number.MIN_SAFE_INTEGER;
  const reached = hasBegun ? await describeMessages(database, stateId, Number(from)) : from;
  await database.query(
    reached === null
      ? 'UPDATE pair_states SET layout = $2, carried_layout = NULL, carried_to = NULL WHERE id = $1'
      : 'UPDATE pair_states SET carried_layout = $2, carried_to = $3 WHERE id = $1',
    [stateId, layout.current, ...(reached === null ? [] : [reached])],
  );
  return reached !== null;
}

/**
 * Every write into a state has to include this statement, in the same transaction. A server of an earlier version may
 * still be running, and write rows in an older layout. By this statement it notes the older layout, so that `carryOver`
 * brings the state up to date once more.
 */
export const writingLayout = (stateId: string): Statement => [
  `UPDATE pair_states SET layout = least(layout, $2), carried_to = NULL
   WHERE id = $1 AND (layout > $2 OR carried_layout > $2)`,
  [stateId, layout.current],
];

/** Answers undefined if `work` fails on a damaged record, so that `carryOver` can go on with the next one. */
function unlessOdd<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}

/** Earlier versions stored each field in one row. This divides the long ones. Answers whether there were any. */
async function divideFields(database: Database, stateId: string): Promise<boolean> {
  const contentOf = async (field: string) => {
    const [row] = await database.query<{ content: string }>(
      "SELECT content FROM state_fields WHERE state_id = $1 AND field = $2 AND part = ''",
      [stateId, field],
    );
    return row?.content ?? '';
  };
  const rows = await database.query<{ field: string }>(
    "SELECT field FROM state_fields WHERE state_id = $1 AND part = '' AND summary IS NULL AND content <> ''",
    [stateId],
  );
  const state: Record<string, unknown> = { ...newSharedState(0) };
  const long: string[] = [];
  for (const { field } of rows) {
    const content = await contentOf(field);
    const isOne = isLong(field, content);
    if (isOne) long.push(field);
    // What the partners see of a long field never depends on another long field. So while one of them is divided below,
    // the others may be empty.
    state[field] = isOne ? (content.startsWith('[') ? [] : {}) : orDamaged(() => JSON.parse(content));
  }
  for (const field of long) {
    const content = await contentOf(field);
    const change = unlessOdd(() => {
      const value = JSON.parse(content);
      const whole = { ...state, [field]: value } as unknown as SharedState;
      return fieldChange(field, undefined, value, viewsOf(whole, { me: new Map(), partner: new Map() }));
    });
    if (change) await database.atOnce(fieldStatements(stateId, [change], 0));
  }
  return long.length > 0;
}

async function sumUpFields(database: Database, stateId: string) {
  const [row] = await database.query<FieldRows>(`SELECT ${fieldColumns}`, [stateId, -1]);
  const state = orDamaged(() => withFields(undefined, row as FieldRows));
  for (const [field, hole] of Object.entries(state)) {
    if (!isHole(hole)) continue;
    const { read } = await readFields(database, { id: stateId, state }, [field]);
    const views = viewsOf({ ...state, ...read }, { me: new Map(), partner: new Map() });
    const summary = unlessOdd(() => summaryNow(field, read[field as keyof SharedState] as object, views));
    if (!summary) continue;
    // The column `written` stays as it is: it says when the field itself has last changed.
    await database.query(
      "UPDATE state_fields SET summary = $3 WHERE state_id = $1 AND field = $2 AND part = ''",
      [stateId, field, JSON.stringify(summary)],
    );
  }
}

/** How many messages are brought up to date in one transaction. Tests make it smaller. */
export const portion = { count: 1000 };

type Row = { position: number; content: string } & Record<`seen_by_${Person}`, string | null>;

/**
 * Writes anew what stands beside the next messages in their rows, such as the words by which a search finds them.
 * Begins behind the position `from`, and answers the one that it has reached, or null at the end of the dialogue.
 */
async function describeMessages(database: Database, stateId: string, from: number): Promise<number | null> {
  const rows = await database.query<Row>(
    `SELECT position, content, seen_by_me, seen_by_partner FROM messages
     WHERE state_id = $1 AND position > $2 AND content <> '' ORDER BY position LIMIT $3::bigint`,
    [stateId, from, portion.count],
  );
  const described = rows.map((row) => ({ position: row.position, description: descriptionOf(stateId, row) }));
  const sound = described.flatMap(({ position, description }) =>
    description ? [{ position, ...description }] : [],
  );
  await database.query(
    `UPDATE messages SET wanted_until = row.until, words = row.words, names = string_to_array(row.names, ' ')
     FROM unnest($2::bigint[], $3::bigint[], $4::text[], $5::text[]) AS row (position, until, names, words)
     WHERE state_id = $1 AND messages.position = row.position`,
    [
      stateId,
      sound.map(({ position }) => position),
      sound.map(({ until }) => until),
      sound.map(({ names }) => names),
      sound.map(({ words }) => words),
    ],
  );
  await keepRivals(database, [...new Set(sound.flatMap(({ event }) => event ?? []))]);
  const odd = described.flatMap(({ position, description }) => (description ? [] : position));
  if (odd.length > 0) await putAside(database, stateId, odd);
  return rows.length < portion.count ? null : (rows.at(-1)?.position ?? null);
}

/** What is stored beside a message in its row. Undefined for a damaged message, on which our own code throws. */
const descriptionOf = (stateId: string, row: Row) =>
  unlessOdd(() => {
    const message: ChatMessage = JSON.parse(row.content);
    const marks = (version: string | null) => (version ? { [message.id]: version } : {});
    const key = dialogueEventKey(message);
    // Called only to see whether it throws. If so, the message is damaged: every page with it would fail as well.
    dialogueMessages([message]);
    return {
      until: wantedUntil(message, { me: marks(row.seen_by_me), partner: marks(row.seen_by_partner) }),
      names: namesColumn(stateId, message),
      words: searchedWords(message),
      event: key === null ? null : hashedName(stateId, key),
    };
  });

/**
 * Marks messages that are about the same event, so that they are always read together. Only one of them is shown, and
 * all are needed to find out which.
 */
async function keepRivals(database: Database, events: string[]) {
  const rows = await database.query<{ state_id: string; position: number; names: string[] }>(
    'SELECT state_id, position, names FROM messages WHERE names && $1::text[]',
    [events],
  );
  const about = new Map(events.map((event): [string, typeof rows] => [event, []]));
  for (const row of rows) for (const name of row.names) about.get(name)?.push(row);
  const rivals = [...about.values()].filter(({ length }) => length > 1).flat();
  if (rivals.length === 0) return;
  await database.query(
    'UPDATE messages SET wanted_until = $3 WHERE state_id = $1 AND position = ANY($2::bigint[])',
    [rivals[0]?.state_id, rivals.map(({ position }) => position), FOR_EVER],
  );
}

/**
 * Takes messages that can't be read out of the dialogue, since every page with one of them would fail. They stay in
 * rows of their own, for somebody to repair.
 */
async function putAside(database: Database, stateId: string, positions: number[]) {
  await database.query(
    `INSERT INTO state_fields (state_id, field, part, content, written)
     SELECT state_id, 'messages', 'damaged ' || position, content, 0 FROM messages
     WHERE state_id = $1 AND position = ANY($2::bigint[]) ON CONFLICT DO NOTHING`,
    [stateId, positions],
  );
  await database.query('DELETE FROM messages WHERE state_id = $1 AND position = ANY($2::bigint[])', [
    stateId,
    positions,
  ]);
}
