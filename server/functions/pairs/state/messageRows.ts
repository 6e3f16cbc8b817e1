import { namesOf } from '@/domain/dialogue/messages';
import { persons } from '@/domain/pair/persons';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { referencesIn } from '@/server/functions/mediaReferences';
import type { Statement } from '@/server/functions/services';
import { searchedWords } from '@/store/dialogue/visibleMessages';
import {
  type Dialogue,
  type DialogueChange,
  FOR_EVER,
  type Line,
  seenVersion,
  wantedUntil,
} from './dialogue';
import { hashOf } from './tags';

/**
 * How many of the newest messages are read together with a state, and about how many bytes of them at most: some
 * drawings are as long as a book. Tests make it smaller.
 */
export const newest = { count: 600, bytes: 3_000_000 };

// --- Reading messages from the database

/** Some of the messages that were asked for, as one row of a `readingMessages` query brings them. */
export type MessageRows = {
  /** A JSON list. The database adds the brackets, since adding them here would copy a long text. */
  messages: string;
  marks: string | null;
  gone: string | null;
};

/**
 * How many messages come in one row of an answer, and how many bytes of them. The driver copies a long row over and
 * over while it arrives.
 */
const IN_A_ROW = { count: 150, bytes: 200_000 };

/**
 * Reads messages of the state `$1`. The first row also has the columns `others`. Each query here is written so that
 * only one index can answer it. Otherwise PostgreSQL goes through all messages of a pair, until it has statistics of
 * the table.
 *
 * @param positions a query for the positions of the messages
 * @param others the columns wanted beside them
 */
export const readingMessages = (positions: string, others = 'layout') => `
  WITH chosen AS MATERIALIZED (
    SELECT row.* FROM (${positions}) wanted CROSS JOIN LATERAL (
      SELECT * FROM messages WHERE state_id = $1 AND position = wanted.position LIMIT 1) row),
  pieces AS (
    SELECT number, concat('[', string_agg(content, ',' ORDER BY position) FILTER (WHERE content <> ''), ']') AS messages,
      (json_agg(json_build_array(position, written, seen_by_me, seen_by_partner) ORDER BY position)
        FILTER (WHERE content <> ''))::text AS marks,
      (json_agg(position) FILTER (WHERE content = ''))::text AS gone
    FROM (SELECT *, greatest((row_number() OVER (ORDER BY position) - 1) / ${IN_A_ROW.count},
        (sum(octet_length(content)) OVER (ORDER BY position) - octet_length(content)) / ${IN_A_ROW.bytes}) AS number
      FROM chosen) numbered
    GROUP BY number)
  SELECT first.*, coalesce(messages, '[]') AS messages, marks, gone
  FROM (SELECT 0 AS number, revision, ${others} FROM pair_states JOIN pair_revisions USING (pair_id)
    WHERE pair_states.id = $1) first
  FULL JOIN pieces USING (number) ORDER BY number`;

/**
 * The positions of the first messages that a query chooses, up to `newest.bytes` together, so that an instance has room
 * for them.
 */
const sized = (messages: string, order: string) => `
  SELECT position FROM (
    SELECT position, sum(length) OVER (ORDER BY position ${order}) - length AS before
    FROM (SELECT position, octet_length(content) AS length ${messages}) chosen) measured
  WHERE before < ${newest.bytes}`;

export const newestPositions = () =>
  sized(
    `FROM messages WHERE state_id = $1 AND content <> '' ORDER BY position DESC LIMIT ${newest.count}`,
    'DESC',
  );

/** The position of the oldest message that `newestPositions` gives; none when the dialogue has no older message. */
export const oldestPosition = () =>
  `SELECT least FROM (SELECT min(position) AS least FROM (${newestPositions()}) newest) first
   WHERE EXISTS (SELECT FROM messages WHERE state_id = $1 AND content <> '' AND position < least)`;

/** The positions of the messages whose row has changed since the revision `$2`. */
export const touchedPositions =
  'SELECT position FROM messages WHERE state_id::text = $1::uuid::text AND touched > $2';

/** The next `$3` positions before or after `$2`, or the next that a search for `$4` may find. */
export function neighbourPositions(step: 1 | -1): string {
  const order = step > 0 ? 'ASC' : 'DESC';
  return sized(
    `FROM messages WHERE state_id = $1 AND content <> '' AND position ${step > 0 ? '>' : '<'} $2
       AND ($4::text IS NULL OR words IS NULL OR position($4 in words) > 0)
     ORDER BY position ${order} LIMIT $3::bigint`,
    order,
  );
}

/** The positions of the messages that have one of the names in `$2`, such as an id, as hashes: see `hashedName`. */
export const namedPositions = 'SELECT position FROM messages WHERE names && $2::text[]';

type Mark = [position: number, written: number, seenByMe: string | null, seenByPartner: string | null];

const hasVersion = (mark: [id: string, version?: string]): mark is [string, string] => mark[1] !== undefined;

export function readRows(rows: MessageRows[], chatRead: PairState['chatRead']) {
  const read = rows.flatMap(({ messages }): ChatMessage[] => JSON.parse(messages));
  const ofEach = rows.flatMap(({ marks }): Mark[] => JSON.parse(marks ?? '[]'));
  const lines = read.map((message, place): Line => {
    const [position, written] = ofEach[place] as Mark;
    return { message, position, written };
  });
  const seen = (known: ReadMarks, column: 2 | 3): ReadMarks => {
    const changed = new Map(
      read.flatMap((message, place) => {
        const version = ofEach[place]?.[column] ?? undefined;
        return version === seenVersion(known, message) ? [] : [[message.id, version]];
      }),
    );
    // There may be marks for years of messages. Copying them takes long, so it is only done when one has changed.
    if (changed.size === 0) return known;
    const others = Object.entries(known).filter(([id]) => !changed.has(id));
    return Object.fromEntries([...others, ...[...changed].filter(hasVersion)]);
  };
  return {
    lines,
    gone: rows.flatMap(({ gone }): number[] => JSON.parse(gone ?? '[]')),
    chatRead: { me: seen(chatRead.me, 2), partner: seen(chatRead.partner, 3) },
  };
}

/**
 * The hash by which the database finds a message by one of its names: its id, or that of its event or session
 * (`namesOf`). The state's id goes into it, since two pairs may use the same name.
 */
export const hashedName = (stateId: string, name: string) => hashOf(`${stateId} ${name}`).slice(0, 14);

// --- Writing messages to the database

/**
 * Milliseconds for which a server may use its copy of a state. The row of a deleted message stays for longer, without
 * content, so that each server with a copy learns of the deletion.
 */
export const REMEMBERED = 86_400_000;

export const emptying = (stateId: string, positions: number[], revision: number): Statement => [
  `UPDATE messages SET content = '', words = NULL, names = NULL, wanted_until = NULL, touched = $3
   WHERE state_id = $1 AND position = ANY($2::bigint[])`,
  [stateId, positions, revision],
];

export function messageStatements(
  { id, state: before, dialogue }: { id: string; state: Pick<PairState, 'chatRead'>; dialogue: Dialogue },
  chatRead: PairState['chatRead'],
  change: DialogueChange,
  revision: number,
): Statement[] {
  const statements: Statement[] = [];
  const { removed, added } = change;
  const taken = new Set(added.map(({ position }) => position));
  const freed = removed.map(({ position }) => position).filter((position) => !taken.has(position));
  if (freed.length > 0) {
    statements.push(emptying(id, freed, revision), [
      "DELETE FROM messages WHERE state_id = $1 AND content = '' AND touched < $2",
      [id, revision - 2 * REMEMBERED],
    ]);
  }
  const old = new Set(removed);
  const rivalsOf = dialogue.rivalsAfter(change);
  const changed = new Set(added.filter((line) => !old.has(line)));
  for (const line of [...changed]) {
    const rivals = rivalsOf(line);
    if (rivals.length > 1) for (const rival of rivals) changed.add(rival);
  }
  for (const person of persons) {
    if (before.chatRead[person] === chatRead[person]) continue;
    // Only messages that were unread can have been read since, so only these are looked through.
    for (const line of dialogue.unread[person]) {
      if (seenVersion(chatRead[person], line.message) && !old.has(line)) changed.add(line);
    }
  }
  if (changed.size === 0) return statements;
  const column = <Value>(read: (line: Line) => Value) => [...changed].map(read);
  statements.push([
    `INSERT INTO messages
       (state_id, touched, position, content, written, seen_by_me, seen_by_partner, wanted_until, words, names)
     SELECT $1, $2, position, content, written, me, partner, wanted_until, words, string_to_array(names, ' ')
     FROM unnest($3::bigint[], $4::text[], $5::bigint[], $6::text[], $7::text[], $8::bigint[], $9::text[],
       $10::text[]) AS row (position, content, written, me, partner, wanted_until, words, names)
     ON CONFLICT (state_id, position) DO UPDATE SET content = excluded.content, written = excluded.written,
       seen_by_me = excluded.seen_by_me, seen_by_partner = excluded.seen_by_partner,
       touched = excluded.touched, wanted_until = excluded.wanted_until, words = excluded.words,
       names = excluded.names`,
    [
      id,
      revision,
      column(({ position }) => position),
      column(({ message }) => JSON.stringify(message)),
      column(({ written }) => written),
      column(({ message }) => seenVersion(chatRead.me, message) ?? null),
      column(({ message }) => seenVersion(chatRead.partner, message) ?? null),
      column((line) => (rivalsOf(line).length > 1 ? FOR_EVER : wantedUntil(line.message, chatRead))),
      column(({ message }) => searchedWords(message)),
      column(({ message }) => namesColumn(id, message)),
    ],
  ]);
  return statements;
}

/**
 * All names by which a message is found, as hashes. The files that it shows are among them, to find out whether a pair
 * shows a certain file.
 */
export const namesColumn = (stateId: string, message: ChatMessage): string =>
  [...namesOf(message), ...new Set(referencesIn(message))].map((name) => hashedName(stateId, name)).join(' ');
