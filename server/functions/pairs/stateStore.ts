import type { ChatMessage, ReadMarks } from '../../../domain/records/dialogue';
import type { Person } from '../../../domain/records/pairState';
import type { Database } from '../services';
import { changeDialogue, type Dialogue, type DialogueChange, readDialogue } from './dialogue';
import { nextDueTime } from './dueWork';
import type { SharedState } from './sharedState';
import type { Projections } from './viewerState';

/** A state as it lies in the database at one revision of its pair. */
export type StoredState = {
  id: string;
  revision: number;
  state: SharedState;
  dialogue: Dialogue;
  /** Characters of JSON, about. */
  size: number;
  /** What each partner gets to see of it. */
  projections: Record<Person, Projections>;
};

const people: Person[] = ['me', 'partner'];

/** Fields that have no row of their own, because they stand with the messages. */
const withMessages: ReadonlySet<string> = new Set(['messages', 'chatRead']);

type Row = {
  revision: number;
  dialogue_revision: number;
  fields: string | null;
  messages: string | null;
  marks: string | null;
};

/** Reads all of a state in one statement, so that nobody can change it halfway. */
export async function loadState(database: Database, stateId: string): Promise<StoredState | null> {
  const [row] = await database.query<Row>(
    `SELECT pair_revisions.revision, pair_states.dialogue_revision,
       (SELECT string_agg(to_json(field) || ':' || content, ',') FROM state_fields
        WHERE state_id = $1) AS fields,
       (SELECT string_agg(content, ',' ORDER BY position) FROM messages WHERE state_id = $1) AS messages,
       (SELECT json_agg(json_build_array(position, written, seen_by_me, seen_by_partner) ORDER BY position)
        FROM messages WHERE state_id = $1)::text AS marks
     FROM pair_states JOIN pair_revisions USING (pair_id) WHERE pair_states.id = $1`,
    [stateId],
  );
  if (!row) return null;
  const messages: ChatMessage[] = JSON.parse(`[${row.messages ?? ''}]`);
  const marks: Mark[] = JSON.parse(row.marks ?? '[]');
  const positions = marks.map(([position]) => position);
  const written = marks.map(([, revision]) => revision);
  return {
    id: stateId,
    revision: row.revision,
    state: {
      ...JSON.parse(`{${row.fields ?? ''}}`),
      messages,
      chatRead: { me: seenVersions(messages, marks, 2), partner: seenVersions(messages, marks, 3) },
    },
    dialogue: readDialogue(messages, positions, written, row.dialogue_revision),
    projections: { me: new Map(), partner: new Map() },
    size: (row.fields?.length ?? 0) + (row.messages?.length ?? 0),
  };
}

type Mark = [position: number, written: number, seenByMe: string | null, seenByPartner: string | null];

function seenVersions(messages: ChatMessage[], marks: Mark[], column: 2 | 3): ReadMarks {
  const versions: ReadMarks = {};
  messages.forEach(({ id }, place) => {
    const version = marks[place]?.[column];
    if (version) versions[id] = version;
  });
  return versions;
}

/** Puts a new state beside those that the pair may already have. It isn't in use before the pair says so. */
export async function createState(
  database: Database,
  pairId: string,
  state: SharedState,
  revision: number,
): Promise<StoredState> {
  const id = crypto.randomUUID();
  await database.query('INSERT INTO pair_states (id, pair_id, dialogue_revision) VALUES ($1, $2, $3)', [
    id,
    pairId,
    revision,
  ]);
  const chatRead = { me: {}, partner: {} };
  const nothing: StoredState = {
    id,
    revision,
    state: { messages: [], chatRead } as unknown as SharedState,
    dialogue: readDialogue([], [], [], revision),
    projections: { me: new Map(), partner: new Map() },
    size: 0,
  };
  return saveState(database, nothing, state, revision);
}

/** Writes what differs from before. The transaction has already raised the revision of the pair. */
export async function saveState(
  database: Database,
  before: StoredState,
  state: SharedState,
  revision: number,
): Promise<StoredState> {
  const change = changeDialogue(before.dialogue, state.messages, revision);
  await saveFields(database, before, state);
  await saveMessages(database, before, state, change);
  const dueAt = nextDueTime(state);
  if (change.dialogue !== before.dialogue || dueAt !== nextDueTime(before.state)) {
    await database.query('UPDATE pair_states SET dialogue_revision = $2, due_at = $3 WHERE id = $1', [
      before.id,
      change.dialogue.revision,
      dueAt,
    ]);
  }
  return { ...before, revision, state, dialogue: change.dialogue };
}

/** The fields that hold another value than before. */
export function changedFields(before: SharedState, after: SharedState): (keyof SharedState)[] {
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof SharedState>;
  return [...fields].filter((field) => before[field] !== after[field]);
}

async function saveFields(database: Database, { id, state: before }: StoredState, state: SharedState) {
  const fields = changedFields(before, state).filter((field) => !withMessages.has(field));
  const present = fields.filter((field) => state[field] !== undefined);
  if (present.length > 0) {
    await database.query(
      `INSERT INTO state_fields (state_id, field, content)
       SELECT $1, * FROM unnest($2::text[], $3::text[])
       ON CONFLICT (state_id, field) DO UPDATE SET content = excluded.content`,
      [id, present, present.map((field) => JSON.stringify(state[field]))],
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
  { id, state: before }: StoredState,
  { messages, chatRead }: SharedState,
  { dialogue, stored, freed }: DialogueChange,
) {
  if (freed.length > 0) {
    await database.query('DELETE FROM messages WHERE state_id = $1 AND position = ANY($2::bigint[])', [
      id,
      freed,
    ]);
  }
  const places = new Set(stored);
  for (const person of people) {
    const old = before.chatRead[person];
    const seen = chatRead[person];
    if (old === seen) continue;
    messages.forEach((message, place) => {
      if (old[message.id] !== seen[message.id]) places.add(place);
    });
  }
  if (places.size === 0) return;
  const rows = [...places];
  const column = <Value>(valueAt: (place: number) => Value) => rows.map(valueAt);
  const seenBy = (person: Person) => column((place) => chatRead[person][messages[place]?.id ?? ''] ?? null);
  await database.query(
    `INSERT INTO messages (state_id, position, content, written, seen_by_me, seen_by_partner)
     SELECT $1, * FROM unnest($2::bigint[], $3::text[], $4::bigint[], $5::text[], $6::text[])
     ON CONFLICT (state_id, position) DO UPDATE SET content = excluded.content, written = excluded.written,
       seen_by_me = excluded.seen_by_me, seen_by_partner = excluded.seen_by_partner`,
    [
      id,
      column((place) => dialogue.positions[place]),
      column((place) => JSON.stringify(messages[place])),
      column((place) => dialogue.written[place]),
      seenBy('me'),
      seenBy('partner'),
    ],
  );
}
