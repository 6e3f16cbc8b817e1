import type { Person } from '@/domain/records/pairState';
import type { Database } from '@/server/functions/services';
import { carryOver, LAYOUT } from './carryOver';
import { orDamaged } from './damage';
import {
  Dialogue,
  type DialogueChange,
  EVERYTHING,
  idsBeside,
  type Line,
  newDialogue,
  type Stretch,
  withoutMarks,
} from './dialogue';
import { nextDueTime } from './dueWork';
import {
  type FieldChange,
  type FieldRows,
  fieldChanges,
  fieldColumns,
  readFields,
  readGames,
  readTexts,
  type StoredField,
  withFields,
  writeFields,
} from './fieldRows';
import {
  foundPositions,
  hashedName,
  type MessageRows,
  messageColumns,
  namedPositions,
  newest,
  newestPositions,
  readRows,
  saveMessages,
  searchedPiece,
  touchedPositions,
  withMessages,
} from './messageRows';
import { untilRead, type Wanted } from './reading';
import { Outdated } from './revisions';
import type { SharedState } from './sharedState';
import type { Projections } from './viewerState';

/** A state as it lies in the database at one revision of its pair, as far as it was read. */
export type StoredState = {
  id: string;
  revision: number;
  /** Long fields may be holes, and the messages a part. */
  state: SharedState;
  dialogue: Dialogue;
  /** What each partner gets to see of it. */
  projections: Record<Person, Projections>;
  /** How much was read of it, in characters of JSON. */
  weight: number;
  /** Long fields as they are stored, for the answer that is being made. */
  texts: Map<string, StoredField>;
};

// --- Reading

type Row = FieldRows &
  MessageRows & { revision: number; layout: number; dialogue_revision: number; oldest: number | null };

/**
 * Reads of a state what is always needed, or what has changed of it since it was read last. One statement does it,
 * so that nobody can change it halfway.
 */
export async function loadState(
  database: Database,
  stateId: string,
  known?: StoredState,
): Promise<StoredState | null> {
  const chosen = known
    ? touchedPositions
    : `(${newestPositions()}) UNION SELECT position FROM messages WHERE state_id = $1 AND wanted_until > $3::bigint`;
  const [row] = await database.query<Row>(
    `${withMessages(chosen)}
     SELECT revision, layout, dialogue_revision, ${fieldColumns}, ${messageColumns},
       (SELECT min(position) FROM (${newestPositions()}) newest HAVING count(*) = ${newest.count}) AS oldest
     FROM pair_states JOIN pair_revisions USING (pair_id) WHERE pair_states.id = $1`,
    known ? [stateId, known.revision] : [stateId, -1, Date.now()],
  );
  if (!row) return null;
  if (row.layout < LAYOUT) {
    await carryOver(database, stateId);
    return loadState(database, stateId);
  }
  return orDamaged(() => stateIn(row, stateId, known));
}

function stateIn(row: Row, id: string, known?: StoredState): StoredState {
  const fields = withFields(known?.state ?? {}, row);
  const { chatRead, ...excerpt } = readRows(row, fields.chatRead ?? { me: {}, partner: {} });
  const { dialogue = new Dialogue(), projections = { me: new Map(), partner: new Map() } } = known ?? {};
  const recent: Stretch = [row.oldest ?? EVERYTHING[0], EVERYTHING[1]];
  const gone = dialogue.take({ ...excerpt, stretch: known ? undefined : recent }, chatRead);
  dialogue.revision = row.dialogue_revision;
  const state = { ...fields, messages: dialogue.messages, chatRead: withoutMarks(chatRead, gone) };
  const weight = (known?.weight ?? 0) + row.fields.length + row.messages.length;
  return { id, revision: row.revision, state, dialogue, projections, weight, texts: new Map() };
}

/** Does work that waits for nothing, and reads what of the state it turns out to need. */
export const reading = <Result>(
  database: Database,
  stored: StoredState,
  work: () => Result,
): Promise<Result> => untilRead(work, (wanted) => readMore(database, stored, wanted));

/** So many at once, where a page leads out of what is here. */
const NEIGHBOURS = 300;
const neighbours = "SELECT position FROM messages WHERE state_id = $1 AND content <> '' AND position";
const olderPositions = `${neighbours} < $2 ORDER BY position DESC LIMIT ${NEIGHBOURS}`;
const newerPositions = `${neighbours} > $2 ORDER BY position LIMIT ${NEIGHBOURS}`;

export async function readMore(database: Database, stored: StoredState, wanted: Wanted): Promise<void> {
  const { fields = [], texts = [], games, names = [], query, beside, dialogue: all } = wanted;
  if (texts.length > 0) {
    for (const text of await readTexts(database, stored, texts)) stored.texts.set(text.field, text);
  }
  if (fields.length > 0) {
    const { read, length } = await readFields(database, stored, fields);
    stored.state = { ...stored.state, ...read };
    stored.weight += length;
  }
  if (fields.length + texts.length > 0) return;
  if (games) {
    stored.state = { ...stored.state, ...(await readGames(database, stored, games)) };
    return;
  }
  const { id, revision, dialogue } = stored;
  const [positions, ...values] = all
    ? ['SELECT position FROM messages WHERE state_id = $1']
    : beside
      ? [beside.step > 0 ? newerPositions : olderPositions, beside.position]
      : query !== undefined
        ? [foundPositions, searchedPiece(query)]
        : [namedPositions, names.map((name) => hashedName(id, name))];
  const [row] = await database.query<MessageRows & { revision: number }>(
    `${withMessages(positions)}
     SELECT revision, ${messageColumns}
     FROM pair_states JOIN pair_revisions USING (pair_id) WHERE pair_states.id = $1`,
    [id, ...values],
  );
  if (row?.revision !== revision) throw new Outdated();
  orDamaged(() => {
    const { chatRead, ...excerpt } = readRows(row, stored.state.chatRead);
    const stretch = all ? EVERYTHING : beside && stretchOf(beside, excerpt.lines);
    dialogue.take({ ...excerpt, names, query, stretch }, chatRead);
    stored.state = { ...stored.state, messages: dialogue.messages, chatRead };
    stored.weight += row.messages.length;
  });
}

/** From a position up to the last of its neighbours, or to the end where there are no more. */
function stretchOf({ position, step }: NonNullable<Wanted['beside']>, lines: Line[]): Stretch {
  const last = lines.at(step > 0 ? -1 : 0)?.position;
  const isEnd = last === undefined || lines.length < NEIGHBOURS;
  const reached = isEnd ? EVERYTHING[step > 0 ? 1 : 0] : last;
  return step > 0 ? [position, reached] : [reached, position];
}

// --- Writing

/** What becomes of a state, worked out before anything is written. */
export type Plan = { state: SharedState; change: DialogueChange; fields: FieldChange[]; revision: number };

export function plan(before: StoredState, state: SharedState, revision: number): Plan {
  const change = before.dialogue.changeTo(state.messages, revision);
  const chatRead = withoutMarks(state.chatRead, idsBeside(change.removed, change.added));
  const next = chatRead === state.chatRead ? state : { ...state, chatRead };
  return { state: next, change, fields: fieldChanges(before, next), revision };
}

/** Writes what differs from before. */
export async function carryOut(database: Database, before: StoredState, plan: Plan): Promise<void> {
  const { state, change, fields, revision } = plan;
  await Promise.all([
    writeFields(database, before.id, fields, revision),
    saveMessages(database, before, state.chatRead, change, revision),
    saveTimes(database, before, nextDueTime(state), change.revision),
  ]);
}

/** Works out what becomes of a state and writes it. */
export async function changeState(
  database: Database,
  before: StoredState,
  revision: number,
  make: (state: SharedState) => SharedState,
): Promise<void> {
  const planned = await reading(database, before, () => plan(before, make(before.state), revision));
  await carryOut(database, before, planned);
}

/** Puts a new state beside those that the pair may already have. It isn't in use before the pair says so. */
export async function createState(
  database: Database,
  pairId: string,
  state: SharedState,
  revision: number,
): Promise<string> {
  const id = crypto.randomUUID();
  await database.query(
    'INSERT INTO pair_states (id, pair_id, layout, dialogue_revision) VALUES ($1, $2, $3, $4)',
    [id, pairId, LAYOUT, revision],
  );
  const nothing = { messages: [], chatRead: { me: {}, partner: {} } } as unknown as SharedState;
  const projections = { me: new Map(), partner: new Map() };
  const before = {
    id,
    revision,
    state: nothing,
    dialogue: newDialogue(revision),
    projections,
    weight: 0,
    texts: new Map(),
  };
  await carryOut(database, before, plan(before, state, revision));
  return id;
}

async function saveTimes(
  database: Database,
  { id, state, dialogue }: StoredState,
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
