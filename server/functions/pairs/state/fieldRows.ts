import type { PairState, Person } from '@/domain/records/pairState';
import type { Database, Statement } from '@/server/functions/services';
import { type Details, type Game, gamesIn, isApart, isGames, splitGames, withDetails } from './gameDetails';
import { nextSummary, summarised } from './gameSummaries';
import {
  formerOf,
  holeFor,
  isHole,
  isLong,
  longField,
  type Summary,
  summarise,
  summaryOf,
} from './longFields';
import {
  divide,
  joined,
  type Long,
  liesIn,
  type NewPart,
  type Part,
  partsOf,
  pieceOf,
  wholeText,
} from './parts';
import { Outdated } from './revisions';
import { filesIn, sectionOf } from './sections';
import { newSharedState, type SharedState, stateFor } from './sharedState';
import { hashOf } from './tags';
import { type Projections, viewerState } from './viewerState';

/**
 * Each field of a pair's state has a row in the table `state_fields`. There are more rows for the parts of a long
 * field, and for the details of games that ended long ago. The first row of a long field has a summary in place of the
 * content.
 */

/** Fields that have no row of their own, because they are stored in the rows of the messages. */
const withTheMessages: ReadonlySet<string> = new Set(['messages', 'chatRead']);

/** By value: the form in which a list of games is stored. Any other value is stored as it is. */
const storedForms = new WeakMap<object, Long>();

const storedForm = (value: unknown): unknown => storedForms.get(Object(value)) ?? value;

function valueFrom(field: string, form: unknown): unknown {
  if (!isGames(field)) return form;
  const games = gamesIn(form as object[]);
  storedForms.set(games, form as Long);
  return games;
}

// --- Reading fields from the database

/** The fields as a statement with `fieldColumns` brings them along. */
export type FieldRows = {
  /** The short fields with their values, as a JSON object. */
  fields: string;
  /** By the name of each long field its `Summary`, as a JSON object. The content of a long field is read later. */
  summaries: string;
  /** The names of the fields that have no value any more, as a JSON list. */
  emptied: string | null;
};

/** Of the state `$1`, what was written after the revision `$2`. */
export const fieldColumns = `
  (SELECT concat('{', string_agg(to_json(field) || ':' || content, ','), '}') FROM state_fields
   WHERE state_id = $1 AND part = '' AND written > $2 AND summary IS NULL AND content <> '') AS fields,
  (SELECT concat('{', string_agg(to_json(field) || ':' || summary, ','), '}') FROM state_fields
   WHERE state_id = $1 AND part = '' AND written > $2 AND summary IS NOT NULL) AS summaries,
  (SELECT json_agg(field) FROM state_fields
   WHERE state_id = $1 AND part = '' AND written > $2 AND summary IS NULL AND content = '')::text AS emptied`;

/** The values of fields that a pair hasn't stored, since they were added to the application later. */
const fieldsOfNewPair = newSharedState(0);

/** Puts the fields that were read into `state`, which is what was known before. */
export function withFields(
  state: SharedState = fieldsOfNewPair,
  { fields, summaries, emptied }: FieldRows,
): SharedState {
  const short = Object.entries<unknown>(JSON.parse(fields));
  const long = Object.entries<Summary>(JSON.parse(summaries));
  return {
    ...state,
    ...Object.fromEntries([
      ...short.map(([field, form]) => [field, valueFrom(field, form)]),
      ...long.map(([field, summary]) => [field, holeFor(field, summary, state[field as keyof SharedState])]),
      ...(JSON.parse(emptied ?? '[]') as string[]).map((field) => [field, undefined]),
    ]),
  };
}

type Source = { id: string; state: SharedState };

type PartRow = { field: string; part: string; content: string; files: string | null };

/** Reads parts of long fields. A part never changes, so one that is missing was replaced after the state was read. */
async function readParts(database: Database, id: string, wanted: [field: string, part: string][]) {
  const rows = await database.query<PartRow>(
    `SELECT row.* FROM unnest($2::text[], $3::text[]) wanted (field, part) CROSS JOIN LATERAL (
       SELECT field, part, content, files FROM state_fields
       WHERE state_id = $1 AND field = wanted.field AND part = wanted.part LIMIT 1) row`,
    [id, wanted.map(([field]) => field), wanted.map(([, part]) => part)],
  );
  if (rows.length < wanted.length) throw new Outdated();
  return new Map(rows.map((row) => [`${row.field} ${row.part}`, row]));
}

const partKeys = (summary: Summary | undefined): string[] => summary?.parts.map(([key]) => key) ?? [];

/** Reads long fields. Answers their values, and how many characters had to be read for them. */
export async function readFields(
  database: Database,
  { id, state }: Source,
  fields: string[],
): Promise<{ read: Partial<SharedState>; length: number }> {
  const holes = fields.flatMap((field) => {
    const hole = state[field as keyof SharedState];
    const summary = summaryOf(hole);
    if (!summary || !isHole(hole)) return [];
    const former = storedForm(formerOf(hole)) as Long;
    const known = new Set(partsOf(former).map(({ key }) => key));
    return { field, summary, former, known };
  });
  const wanted = holes.flatMap(({ field, summary, known }) =>
    partKeys(summary).flatMap((key): [string, string][] => (known.has(key) ? [] : [[field, key]])),
  );
  const rows = await readParts(database, id, wanted);
  const read = holes.map(({ field, summary, former, known }) => {
    const { isList } = summary;
    const pieces = summary.parts.map(([key, length]) => {
      const content = rows.get(`${field} ${key}`)?.content;
      const piece: Long = known.has(key)
        ? pieceOf(former, partsOf(former), key)
        : JSON.parse(isList ? `[${content}]` : `{${content}}`);
      return {
        piece,
        part: { key, length, count: isList ? (piece as []).length : Object.keys(piece).length },
      };
    });
    const form = joined(
      isList,
      pieces.map(({ piece }) => piece),
    );
    liesIn(
      form,
      pieces.map(({ part }) => part),
    );
    const value = valueFrom(field, form);
    summarise(value as object, summary);
    return [field, value];
  });
  const length = [...rows.values()].reduce((sum, { content }) => sum + content.length, 0);
  return { read: Object.fromEntries(read), length };
}

/** A long field: its JSON in pieces (`text`), and the references to the uploaded files that it shows. */
export type StoredField = { field: string; text: string[]; files: string[] };

export async function readTexts(
  database: Database,
  { id, state }: Source,
  fields: string[],
): Promise<StoredField[]> {
  const keys = fields.map((field) => partKeys(summaryOf(state[field as keyof SharedState])));
  const wanted = fields.flatMap((field, place) =>
    (keys[place] ?? []).map((key): [string, string] => [field, key]),
  );
  const rows = await readParts(database, id, wanted);
  return fields.map((field, place) => {
    const parts = (keys[place] ?? []).map((key) => rows.get(`${field} ${key}`) as PartRow);
    const isList = summaryOf(state[field as keyof SharedState])?.isList === true;
    return {
      field,
      text: wholeText(
        isList,
        parts.map(({ content }) => content),
      ),
      files: parts.flatMap(({ files }): string[] => JSON.parse(files ?? '[]')),
    };
  });
}

const detailsPart = (gameId: string) => `game ${hashOf(gameId)}`;

/** Reads what is stored apart from the games with these ids. Games of both lists may have the same id. */
export async function readGames(database: Database, { id, state }: Source, gameIds: string[]) {
  const named = new Set(gameIds);
  const lists = (['tableGames', 'guessGames'] as const).flatMap((field) => {
    const games: Game[] = isHole(state[field]) ? [] : state[field];
    const apart = games.filter((game) => named.has(game.id) && isApart(game));
    return apart.length > 0 ? [{ field, games, apart }] : [];
  });
  const wanted = lists.flatMap(({ field, apart }) =>
    apart.map((game): [string, string] => [field, detailsPart(game.id)]),
  );
  const rows = await readParts(database, id, wanted);
  return Object.fromEntries(
    lists.map(({ field, games, apart }) => {
      const contentOf = (game: Game) => (rows.get(`${field} ${detailsPart(game.id)}`) as PartRow).content;
      const whole = withDetails(games, new Map(apart.map((game) => [game.id, JSON.parse(contentOf(game))])));
      const summary = summaryOf(games);
      storedForms.set(whole, storedForm(games) as Long);
      if (summary) summarise(whole, summary);
      return [field, whole];
    }),
  );
}

// --- Writing changed fields to the database

export function changedFields(before: SharedState, after: SharedState): (keyof SharedState)[] {
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof SharedState>;
  return [...fields].filter((field) => before[field] !== after[field]);
}

export type FieldChange = {
  field: string;
  content: string;
  summary: Summary | null;
  added: NewPart[];
  /** The keys of parts that are to be deleted. */
  gone: string[];
  apart: Details[];
};

export type FieldsBefore = {
  state: SharedState;
  /** What each partner gets to see of the state. */
  projections: Record<Person, Projections>;
};

export function fieldChanges(
  { state: before, projections }: FieldsBefore,
  state: SharedState,
): FieldChange[] {
  const fields = changedFields(before, state).filter((field) => !withTheMessages.has(field));
  const views = viewsOf(state, projections);
  return fields.map((field) => fieldChange(field, before[field], state[field], views));
}

const lengthOfParts = (parts: Part[]) => parts.reduce((sum, { length }) => sum + length, 0);
const isLongStill = (parts: Part[]) => lengthOfParts(parts) > longField.from;

export function fieldChange(field: string, before: unknown, value: unknown, views: Views): FieldChange {
  const stored = storedForm(before);
  const { form, apart } = formToStore(field, value, stored, views.at);
  const old = summaryOf(before)?.parts.map(([key]) => key) ?? [];
  // The stored parts tell how long they are. So `divide` writes only new records as JSON, and mostly that is enough to
  // see that the field is still a long one.
  const isDivided = partsOf(stored).length > 0 && typeof form === 'object' && form !== null;
  const again = isDivided ? divide(form as Long, stored) : undefined;
  const content = again && isLongStill(again.parts) ? undefined : (JSON.stringify(form) ?? '');
  if (content !== undefined && !isLong(field, content))
    return { field, content, summary: null, added: [], gone: old, apart };

  const { parts, added } = again ?? divide(form as Long, stored);
  liesIn(form as Long, parts);
  const kept = new Set(parts.map(({ key }) => key));
  const gone = old.filter((key) => !kept.has(key));
  const summary = sumUp(field, value as object, parts, views);
  summarise(value as object, summary);
  return { field, content: '', summary, added, gone, apart };
}

function formToStore(
  field: string,
  value: unknown,
  before: unknown,
  at: number,
): { form: unknown; apart: Details[] } {
  if (!isGames(field) || !Array.isArray(value)) return { form: value, apart: [] };
  const games: Game[] = value;
  const { list, apart } = splitGames(games, summarised(games, { now: at, watched: [] }), before);
  storedForms.set(games, list);
  return { form: list, apart };
}

/** What each partner gets to see of a state at the time `at`. */
export type Views = { at: number; of: (slot: Person) => PairState };

export function viewsOf(state: SharedState, projections: Record<Person, Projections>): Views {
  const at = Date.now();
  const known = new Map<Person, PairState>();
  const of = (slot: Person): PairState => {
    const whole = stateFor(state, { slot, profiles: {}, aiSelections: false });
    const view = known.get(slot) ?? viewerState(whole, projections[slot], { now: at, watched: [] });
    known.set(slot, view);
    return view;
  };
  return { at, of };
}

function sumUp(field: string, value: object, parts: Part[], { at, of }: Views): Summary {
  const told = (slot: Person) => {
    const view = of(slot)[field as keyof PairState];
    const { tag, media, length } = sectionOf(view);
    // Somebody who may read all records gets as many as are stored. So a shorter list has been filtered.
    const isFiltered = Array.isArray(view) && Array.isArray(value) && view.length < value.length;
    return {
      tag,
      files: hashOf(media.join()),
      length: isFiltered ? length : lengthOfParts(parts),
      asStored: !isGames(field) && !isFiltered,
    };
  };
  return {
    isList: Array.isArray(value),
    until: isGames(field) ? nextSummary(value as Game[], at) : undefined,
    parts: parts.map(({ key, length }) => [key, length]),
    me: told('me'),
    partner: told('partner'),
  };
}

/** The summary of a stored long field, as this version of the server makes it. */
export const summaryNow = (field: string, value: object, views: Views): Summary =>
  sumUp(field, value, partsOf(storedForm(value)), views);

export function fieldStatements(stateId: string, changes: FieldChange[], revision: number): Statement[] {
  if (changes.length === 0) return [];
  const gone = changes.flatMap(({ field, gone: keys }) => keys.map((key) => [field, key]));
  const deletion: Statement = [
    `DELETE FROM state_fields USING unnest($2::text[], $3::text[]) gone (field, part)
     WHERE state_id = $1 AND state_fields.field = gone.field AND state_fields.part = gone.part`,
    [stateId, gone.map(([field]) => field), gone.map(([, key]) => key)],
  ];
  const rows = changes.flatMap(({ field, content, summary, added, apart }) => [
    [field, '', content, summary && JSON.stringify(summary), null],
    ...added.map((part) => [field, part.key, part.content, null, filesColumn(part.records)]),
    ...apart.map(({ gameId, content: details }) => [field, detailsPart(gameId), details, null, null]),
  ]);
  const portions = Array.from({ length: Math.ceil(rows.length / AT_ONCE) }, (_, place) =>
    rows.slice(place * AT_ONCE, (place + 1) * AT_ONCE),
  );
  const insertions = portions.map((portion) => inserting(stateId, revision, portion));
  return gone.length > 0 ? [deletion, ...insertions] : insertions;
}

/** How many rows one statement writes: it can have 65,535 parameters, and each row takes five. */
const AT_ONCE = 10_000;

function inserting(stateId: string, revision: number, rows: unknown[][]): Statement {
  // Each value is a parameter of its own. In an array, long JSON would have to be escaped and read back, which is slow.
  const values = rows.map(
    (_, row) => `($1, $2, ${[3, 4, 5, 6, 7].map((each) => `$${5 * row + each}`).join()})`,
  );
  return [
    `INSERT INTO state_fields (state_id, written, field, part, content, summary, files) VALUES ${values.join()}
     ON CONFLICT (state_id, field, part) DO UPDATE
     SET content = excluded.content, written = excluded.written, summary = excluded.summary, files = excluded.files`,
    [stateId, revision, ...rows.flat()],
  ];
}

function filesColumn(records: Long): string | null {
  const files = filesIn(records);
  return files.length > 0 ? JSON.stringify(files) : null;
}
