import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Database } from '@/server/functions/services';
import { orDamaged } from './damage';
import { Dialogue, type DialogueChange, type Line, seenVersion } from './dialogue';
import { nextDueTime } from './dueWork';
import type { SharedState } from './sharedState';
import type { Projections } from './viewerState';

/** A state as it lies in the database at one revision of its pair. */
export type StoredState = {
  id: string;
  revision: number;
  state: SharedState;
  dialogue: Dialogue;
  /** What each partner gets to see of it. */
  projections: Record<Person, Projections>;
};

const people: Person[] = ['me', 'partner'];

/** Fields that have no row of their own, because they stand with the messages. */
const withMessages: ReadonlySet<string> = new Set(['messages', 'chatRead']);

type Row = {
  revision: number;
  dialogue_revision: number;
  /** With their brackets: adding those here would copy the text of years. */
  fields: string;
  messages: string;
  marks: string | null;
};

/** Reads all of a state in one statement, so that nobody can change it halfway. */
export async function loadState(database: Database, stateId: string): Promise<StoredState | null> {
  const [row] = await database.query<Row>(
    `SELECT pair_revisions.revision, pair_states.dialogue_revision,
       (SELECT concat('{', string_agg(to_json(field) || ':' || content, ','), '}') FROM state_fields
        WHERE state_id = $1) AS fields,
       (SELECT concat('[', string_agg(content, ',' ORDER BY position), ']') FROM messages
        WHERE state_id = $1) AS messages,
       (SELECT json_agg(json_build_array(position, written, seen_by_me, seen_by_partner) ORDER BY position)
        FROM messages WHERE state_id = $1)::text AS marks
     FROM pair_states JOIN pair_revisions USING (pair_id) WHERE pair_states.id = $1`,
    [stateId],
  );
  return row ? orDamaged(() => stateIn(row, stateId)) : null;
}

function stateIn(row: Row, stateId: string): StoredState {
  const messages: ChatMessage[] = JSON.parse(row.messages);
  const marks: Mark[] = JSON.parse(row.marks ?? '[]');
  const chatRead = { me: seenVersions(messages, marks, 2), partner: seenVersions(messages, marks, 3) };
  const lines = messages.map((message, place): Line => {
    const [position, written] = marks[place] as Mark;
    return { message, position, written };
  });
  return {
    id: stateId,
    revision: row.revision,
    state: { ...JSON.parse(row.fields), messages, chatRead },
    dialogue: new Dialogue(lines, chatRead, row.dialogue_revision),
    projections: { me: new Map(), partner: new Map() },
  };
}

type Mark = [position: number, written: number, seenByMe: string | null, seenByPartner: string | null];

function seenVersions(messages: ChatMessage[], marks: Mark[], column: 2 | 3): ReadMarks {
  return Object.fromEntries(
    messages.flatMap(({ id }, place) => {
      const version = marks[place]?.[column];
      return version ? [[id, version]] : [];
    }),
  );
}

/** Puts a new state beside those that the pair may already have. It isn't in use before the pair says so. */
export async function createState(
  database: Database,
  pairId: string,
  state: SharedState,
  revision: number,
): Promise<string> {
  const id = crypto.randomUUID();
  await database.query('INSERT INTO pair_states (id, pair_id, dialogue_revision) VALUES ($1, $2, $3)', [
    id,
    pairId,
    revision,
  ]);
  const chatRead = { me: {}, partner: {} };
  const nothing = { messages: [], chatRead } as unknown as SharedState;
  await saveState(
    database,
    { id, state: nothing, dialogue: new Dialogue([], chatRead, revision) },
    state,
    revision,
  );
  return id;
}

/**
 * Writes what differs from before. Answers what has happened to the dialogue, for whoever goes on with it after
 * the commit.
 */
export async function saveState(
  database: Database,
  before: Pick<StoredState, 'id' | 'state' | 'dialogue'>,
  state: SharedState,
  revision: number,
): Promise<DialogueChange> {
  const change = before.dialogue.changeTo(state.messages, revision);
  await Promise.all([
    saveFields(database, before.id, before.state, state),
    saveMessages(database, before, state.chatRead, change),
    saveTimes(database, before, nextDueTime(state), change.revision),
  ]);
  return change;
}

async function saveTimes(
  database: Database,
  { id, state, dialogue }: Pick<StoredState, 'id' | 'state' | 'dialogue'>,
  dueAt: number | null,
  revision: number,
) {
  if (revision === dialogue.revision && dueAt === nextDueTime(state)) return;
  await database.query('UPDATE pair_states SET dialogue_revision = $2, due_at = $3 WHERE id = $1', [
    id,
    revision,
    dueAt,
  ]);
}

/** The fields that hold another value than before. */
export function changedFields(before: SharedState, after: SharedState): (keyof SharedState)[] {
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof SharedState>;
  return [...fields].filter((field) => before[field] !== after[field]);
}

async function saveFields(database: Database, id: string, before: SharedState, state: SharedState) {
  const fields = changedFields(before, state).filter((field) => !withMessages.has(field));
  const present = fields.filter((field) => state[field] !== undefined);
  if (present.length > 0) {
    // Not as arrays: escaping years of JSON for one, and reading it back, takes longer than storing it.
    const rows = present.map((_, row) => `($1, $${2 * row + 2}, $${2 * row + 3})`);
    await database.query(
      `INSERT INTO state_fields (state_id, field, content) VALUES ${rows.join(', ')}
       ON CONFLICT (state_id, field) DO UPDATE SET content = excluded.content`,
      [id, ...present.flatMap((field) => [field, JSON.stringify(state[field])])],
    );
  }
  if (present.length < fields.length) {
    const absent = fields.filter((field) => state[field] === undefined);
    await database.query('DELETE FROM state_fields WHERE state_id = $1 AND field = ANY($2::text[])', [
      id,
      absent,
    ]);
  }
}

async function saveMessages(
  database: Database,
  { id, state: before, dialogue }: Pick<StoredState, 'id' | 'state' | 'dialogue'>,
  chatRead: PairState['chatRead'],
  { removed, added }: DialogueChange,
) {
  const taken = new Set(added.map(({ position }) => position));
  const freed = removed.map(({ position }) => position).filter((position) => !taken.has(position));
  if (freed.length > 0) {
    await database.query('DELETE FROM messages WHERE state_id = $1 AND position = ANY($2::bigint[])', [
      id,
      freed,
    ]);
  }
  const old = new Set(removed);
  const changed = new Set(added.filter((line) => !old.has(line)));
  for (const person of people) {
    if (before.chatRead[person] === chatRead[person]) continue;
    // Nobody can read again what they have read.
    for (const line of dialogue.unread[person]) {
      if (seenVersion(chatRead[person], line.message) && !old.has(line)) changed.add(line);
    }
  }
  if (changed.size === 0) return;
  const column = <Value>(read: (line: Line) => Value) => [...changed].map(read);
  await database.query(
    `INSERT INTO messages (state_id, position, content, written, seen_by_me, seen_by_partner)
     SELECT $1, * FROM unnest($2::bigint[], $3::text[], $4::bigint[], $5::text[], $6::text[])
     ON CONFLICT (state_id, position) DO UPDATE SET content = excluded.content, written = excluded.written,
       seen_by_me = excluded.seen_by_me, seen_by_partner = excluded.seen_by_partner`,
    [
      id,
      column(({ position }) => position),
      column(({ message }) => JSON.stringify(message)),
      column(({ written }) => written),
      column(({ message }) => seenVersion(chatRead.me, message) ?? null),
      column(({ message }) => seenVersion(chatRead.partner, message) ?? null),
    ],
  );
}
