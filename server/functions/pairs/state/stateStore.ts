import type { Person } from '@/domain/records/pairState';
import type { Database, Statement } from '@/server/functions/services';
import { folded } from '@/store/dialogue/visibleMessages';
import { carryOver, layout, writingLayout } from './carryOver';
import { orDamaged } from './damage';
import {
  Dialogue,
  type DialogueChange,
  EVERYTHING,
  type Excerpt,
  idsBeside,
  type Line,
  lengthOfLines,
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
  fieldStatements,
  readFields,
  readGames,
  readTexts,
  type StoredField,
  withFields,
} from './fieldRows';
import {
  hashedName,
  type MessageRows,
  messageStatements,
  namedPositions,
  neighbourPositions,
  newest,
  newestPositions,
  oldestPosition,
  readingMessages,
  readRows,
  touchedPositions,
} from './messageRows';
import { untilRead, type Wanted } from './reading';
import { Outdated } from './revisions';
import type { SharedState } from './sharedState';
import type { Projections } from './viewerState';

/** A state as it lies in the database at one revision of its pair, as far as it was read. */
export type StoredState = {
  id: string;
  revision: number;
  /** A long field that wasn't read is a placeholder (`isHole`), and `messages` may be only a part of the dialogue. */
  state: SharedState;
  dialogue: Dialogue;
  /** Of the whole dialogue, in characters of JSON. */
  dialogueLength: number;
  /** What each partner gets to see of the state. */
  projections: Record<Person, Projections>;
  /** How much of the state was read, in characters of JSON. */
  weight: number;
  /** By name: the stored JSON of long fields, which the answer to a phone takes over without parsing it. */
  texts: Map<string, StoredField>;
};

// --- Reading a pair's state from the database

type Row = FieldRows &
  MessageRows & {
    revision: number;
    layout: number;
    dialogue_revision: number;
    dialogue_length: number;
    /**
     * From this position on, the messages were read without a gap; null if that is the whole dialogue. Missing when
     * only the changes of a known state were read.
     */
    oldest?: number | null;
  };

/**
 * Reads the part of a state that is always needed. If the state is `known` already, reads only what has changed since.
 * It takes one statement, so that nobody can change the state in between.
 */
export async function loadState(
  database: Database,
  stateId: string,
  known?: StoredState,
): Promise<StoredState | null> {
  const rows = await database.query(...loading(stateId, known?.revision));
  return loaded(database, rows, stateId, known);
}

/** @param since the revision up to which the caller already knows the state */
export function loading(stateId: string, since?: number): Statement {
  const row = `layout, dialogue_revision, dialogue_length, ${fieldColumns}`;
  if (since !== undefined) return [readingMessages(touchedPositions, row), [stateId, since]];
  const chosen = `(${newestPositions()}) UNION SELECT position FROM messages WHERE state_id = $1 AND wanted_until > $3::bigint`;
  return [readingMessages(chosen, `${row}, (${oldestPosition()}) AS oldest`), [stateId, -1, Date.now()]];
}

export async function loaded(
  database: Database,
  answer: unknown[],
  stateId: string,
  known?: StoredState,
): Promise<StoredState | null> {
  const rows = answer as Row[];
  const [row] = rows;
  if (!row?.revision) return null;
  if (row.layout < layout.current) {
    await carryOver(database, stateId);
    return loadState(database, stateId);
  }
  return orDamaged(() => stateIn(row, rows, stateId, known));
}

const lengthOf = (rows: MessageRows[]) => rows.reduce((sum, { messages }) => sum + messages.length, 0);

function stateIn(row: Row, rows: MessageRows[], id: string, known?: StoredState): StoredState {
  const fields = withFields(known?.state, row);
  const { chatRead, ...excerpt } = readRows(rows, fields.chatRead ?? { me: {}, partner: {} });
  const { dialogue = new Dialogue(), projections = { me: new Map(), partner: new Map() } } = known ?? {};
  const recent: Stretch = [row.oldest ?? EVERYTHING[0], EVERYTHING[1]];
  const gone = dialogue.take({ ...excerpt, stretch: known ? undefined : recent }, chatRead);
  dialogue.revision = row.dialogue_revision;
  const state = { ...fields, messages: dialogue.messages, chatRead: withoutMarks(chatRead, gone) };
  const weight = (known?.weight ?? 0) + row.fields.length + lengthOf(rows);
  const { revision, dialogue_length: dialogueLength } = row;
  return { id, revision, state, dialogue, dialogueLength, projections, weight, texts: new Map() };
}

/** Does synchronous work, and reads those parts of the state that it turns out to need. */
export const reading = <Result>(
  database: Database,
  stored: StoredState,
  work: () => Result,
): Promise<Result> => untilRead(work, (wanted) => readMore(database, stored, wanted));

export async function readMore(database: Database, stored: StoredState, wanted: Wanted): Promise<void> {
  const { fields = [], texts = [], games, names = [], beside, dialogue: all } = wanted;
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
  // A search reads twice as many messages as are known already, so that a rare word is found after a few queries.
  const count = beside?.query === undefined ? Math.ceil(newest.count / 2) : 2 * dialogue.lines.length;
  const [sql, values = []]: Statement = all
    ? [readingMessages('SELECT position FROM messages WHERE state_id = $1'), [id]]
    : beside
      ? [
          readingMessages(neighbourPositions(beside.step)),
          [id, beside.position, count, beside.query === undefined ? null : folded(beside.query)],
        ]
      : naming(id, names);
  const rows = (await database.query(sql, values)) as NamedRows;
  if (rows[0]?.revision !== revision) throw new Outdated();
  takeRows(stored, rows, ({ lines }) => ({
    names,
    stretch: all ? EVERYTHING : beside && stretchOf(beside, lines),
    query: beside?.query,
  }));
}

type NamedRows = (MessageRows & { revision: number })[];

/** Asks for the messages that have one of these names, such as their id: see `namesOf`. */
export const naming = (stateId: string, names: string[]): Statement => [
  readingMessages(namedPositions),
  [stateId, names.map((name) => hashedName(stateId, name))],
];

/** Takes over messages that were asked for by name, unless the pair has changed since the state was read. */
export function takeNamed(stored: StoredState, answer: unknown[], names: string[]): void {
  const rows = answer as NamedRows;
  if (rows[0]?.revision === stored.revision) takeRows(stored, rows, () => ({ names }));
}

function takeRows(
  stored: StoredState,
  rows: MessageRows[],
  describe: (read: Pick<Excerpt, 'lines'>) => Omit<Excerpt, 'lines' | 'gone'>,
) {
  const { dialogue, state } = stored;
  orDamaged(() => {
    const { chatRead, ...excerpt } = readRows(rows, state.chatRead);
    dialogue.take({ ...excerpt, ...describe(excerpt) }, chatRead);
    stored.state = { ...state, messages: dialogue.messages, chatRead };
    stored.weight += lengthOf(rows);
  });
}

/**
 * The range of positions that is known after reading `lines`, the next messages before or after `position`. If there
 * are none, it reaches to the beginning or the end of the dialogue.
 */
function stretchOf({ position, step }: NonNullable<Wanted['beside']>, lines: Line[]): Stretch {
  const reached = lines.at(step > 0 ? -1 : 0)?.position ?? EVERYTHING[step > 0 ? 1 : 0];
  return step > 0 ? [position, reached] : [reached, position];
}

// --- Writing a pair's state to the database

/** What becomes of a state, worked out before anything is written. */
export type Plan = {
  state: SharedState;
  change: DialogueChange;
  /** By how many characters of JSON the dialogue gets longer. */
  growth: number;
  fields: FieldChange[];
  revision: number;
};

export function plan(before: StoredState, state: SharedState, revision: number): Plan {
  const change = before.dialogue.changeTo(state.messages, revision);
  const marks = change.added.length > 0 ? before.dialogue.withOldestRead(state.chatRead) : state.chatRead;
  const chatRead = withoutMarks(marks, idsBeside(change.removed, change.added));
  const next = chatRead === state.chatRead ? state : { ...state, chatRead };
  const growth = lengthOfLines(change.added) - lengthOfLines(change.removed);
  return { state: next, change, growth, fields: fieldChanges(before, next), revision };
}

export const storing = (
  before: StoredState,
  { state, change, growth, fields, revision }: Plan,
): Statement[] => [
  ...fieldStatements(before.id, fields, revision),
  ...messageStatements(before, state.chatRead, change, revision),
  ...rowStatements(before, nextDueTime(state), change.revision, growth),
  writingLayout(before.id),
];

/**
 * Works out what becomes of a state and writes it. Comes after `raiseStored`, in the same transaction.
 *
 * @param stored no other request uses it, since it is brought up to date
 */
export async function changeState(
  database: Database,
  stored: StoredState,
  make: (state: SharedState) => SharedState,
): Promise<void> {
  const planned = await reading(database, stored, () => plan(stored, make(stored.state), stored.revision));
  await database.atOnce(storing(stored, planned));
  noteStored(stored, planned);
}

/**
 * The same for two states, where each may get something of the other. Both are read wherever one of them needs it.
 */
export async function changeBoth(
  database: Database,
  one: StoredState,
  other: StoredState,
  make: () => [Plan, Plan],
): Promise<void> {
  const [first, second] = await untilRead(make, async (wanted) => {
    await readMore(database, one, wanted);
    await readMore(database, other, wanted);
  });
  await database.atOnce([...storing(one, first), ...storing(other, second)]);
  noteStored(one, first);
  noteStored(other, second);
}

function noteStored(stored: StoredState, { state, change, growth }: Plan): void {
  stored.dialogue.apply(change, state.chatRead);
  stored.state = state;
  stored.dialogueLength += growth;
}

/** Adds a new state to a pair, which may already have others. It isn't in use until `pairs.state_id` names it. */
export async function createState(
  database: Database,
  pairId: string,
  state: SharedState,
  revision: number,
): Promise<string> {
  const id = crypto.randomUUID();
  await database.query(
    'INSERT INTO pair_states (id, pair_id, layout, dialogue_revision) VALUES ($1, $2, $3, $4)',
    [id, pairId, layout.current, revision],
  );
  const nothing = { messages: [], chatRead: { me: {}, partner: {} } } as unknown as SharedState;
  const projections = { me: new Map(), partner: new Map() };
  const before = {
    id,
    revision,
    state: nothing,
    dialogue: newDialogue(revision),
    dialogueLength: 0,
    projections,
    weight: 0,
    texts: new Map(),
  };
  await database.atOnce(storing(before, plan(before, state, revision)));
  return id;
}

function rowStatements(
  { id, state, dialogue }: StoredState,
  dueAt: number | null,
  revision: number,
  growth: number,
): Statement[] {
  if (revision === dialogue.revision && growth === 0 && dueAt === nextDueTime(state)) return [];
  return [
    [
      `UPDATE pair_states SET dialogue_revision = $2, due_at = $3, dialogue_length = dialogue_length + $4
       WHERE id = $1`,
      [id, revision, dueAt, growth],
    ],
  ];
}
