import type { Person } from '@/domain/base/common';
import { isRecord } from '@/domain/base/shapes';
import { type CardKind, cardKind } from '@/domain/dialogue/cardKind';
import { messageOf, withMessage } from '@/domain/dialogue/messages';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import { reading, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Statement } from '@/server/functions/services';
import { inOtherSlots } from '@/store/otherSlots';
import { firstReadable, IS_COMMON, type Place, pastsOf } from './pasts';

/**
 * What somebody has said to one who never answered, or who was gone when it arrived. It is stored in the dialogue that
 * its author has alone, among what they have said to themselves. So the row of each message there tells for whom it was
 * (`said_to`). Nobody else gets to read it, and when the two meet again, it is copied into their pair, with the photos
 * in it, and with the author's answers to questions and tasks.
 */
export type Words = Pick<SharedState, 'messages' | 'scenarioSessions' | 'dailyTasks' | 'memories'>;

// --- Noting to whom messages were said

/**
 * Marks the messages that a change adds to this dialogue as said to the person `to`. The statement has to run after
 * those that store the change, in the same transaction.
 */
export const addressing = ({ id, dialogue }: StoredState, to: string): Statement => [
  "UPDATE messages SET said_to = $3 WHERE state_id = $1 AND position > $2 AND content <> ''",
  [id, dialogue.lines.at(-1)?.position ?? 0, to],
];

/**
 * Marks what somebody wrote in this dialogue while alone as said to the person `to`, who could read it as a guest. So
 * that guest may join the dialogue again, though it is closed to others (`isAllSaidTo`).
 */
export async function addressAll(database: Database, { stored }: Place, to: string): Promise<void> {
  await database.query(
    "UPDATE messages SET said_to = $2 WHERE state_id = $1 AND said_to IS NULL AND content <> ''",
    [stored.id, to],
  );
}

/**
 * Notes that the author of this dialogue is alone again, and that no new partner may read it.
 *
 * @param listener the last partner, if the author has said something to them and got no answer. What the author writes
 * from now on is kept for this partner. The row then names both, and `lived_by` tells which of the two is the author
 */
export async function noteListener(
  database: Database,
  { slot, stored }: Place,
  listener: string | null,
): Promise<void> {
  await database.query(
    `UPDATE pair_states SET ${otherPerson(slot)}_id = $2, lived_by = $3, had_visitor = true WHERE id = $1`,
    [stored.id, listener, listener && slot],
  );
}

// --- Finding what one person has said to another

export async function isAllSaidTo(database: Database, stateId: string, to: string): Promise<boolean> {
  const others = await database.query(
    "SELECT FROM messages WHERE state_id = $1 AND said_to IS DISTINCT FROM $2 AND content <> '' LIMIT 1",
    [stateId, to],
  );
  return others.length === 0;
}

/**
 * A condition on a message in the dialogue that the person `$2` has alone: whether it is also stored in their common
 * past with the partner to whom it was said. Messages that arrived after the two had parted (`left_at`) aren't.
 * `written` is a revision, which is also a time: see `nextRevision`.
 */
const HAS_COME_ALONG = `EXISTS (SELECT FROM pair_states
  WHERE ${IS_COMMON} AND $2 IN (me_id, partner_id) AND said_to IN (me_id, partner_id)
    AND (left_at IS NULL OR messages.written <= left_at))`;

/** Of the dialogue that somebody has alone, the messages that were copied into a pair with one of their partners. */
export const saidToPartners = (database: Database, stateId: string, userId: string) =>
  saidWhere(database, HAS_COME_ALONG, [stateId, userId]);

async function saidWhere(database: Database, condition: string, values: string[]): Promise<ChatMessage[]> {
  const rows = await database.query<{ content: string }>(
    `SELECT content FROM messages WHERE state_id = $1 AND content <> '' AND ${condition} ORDER BY position`,
    values,
  );
  return rows.flatMap(({ content }) => {
    try {
      return JSON.parse(content);
    } catch {
      // Nobody is kept from leaving, or from meeting somebody, by a message that can't be read.
      return [];
    }
  });
}

/**
 * All that one person (`userId`) has said to another one (`listener`), as far as the pair of the two lacks it.
 * It is read from the dialogues that the first one has alone.
 *
 * @param slot the author's slot in the pair in which the two meet now
 */
export async function wordsFor(
  database: Database,
  userId: string,
  listener: string,
  slot: Person,
): Promise<Words> {
  let words: Words = { messages: [], scenarioSessions: [], dailyTasks: {}, memories: [] };
  for (const past of await pastsOf(database, userId)) {
    if (past.isCommon) continue;
    const values = [past.stateId, userId, listener];
    const said = await saidWhere(database, `said_to = $3 AND NOT ${HAS_COME_ALONG}`, values);
    const place = said.length > 0 ? await firstReadable(database, [past]) : undefined;
    if (!place) continue;
    const here = await reading(database, place.stored, () => wordsIn(place.stored.state, said));
    words = withWords(words, place.slot === slot ? here : inOtherSlots(here));
  }
  return words;
}

/** Cards that aren't copied into another pair, since the games and dates that they open aren't copied either. */
const calls: CardKind[] = ['invitation', 'date-session', 'table-game', 'guess-game'];

/**
 * These messages, with what belongs to them: the photos in them, and the questions and tasks with their answers. Photos
 * that were taken for the moments (`captured`) aren't part of the talk, and `belongings.ts` takes care of them.
 */
function wordsIn(state: Omit<Words, 'messages'>, said: ChatMessage[]): Words {
  const messages = said.filter((message) => !calls.includes(cardKind(message)));
  const ids = new Set<string | undefined>(said.map(({ id }) => id));
  const asked = new Set(messages.map(({ scenarioSessionId }) => scenarioSessionId));
  const days = new Set<string | undefined>(messages.map(({ dailyTaskId }) => dailyTaskId));
  return {
    messages,
    scenarioSessions: state.scenarioSessions.filter(({ id }) => asked.has(id)),
    dailyTasks: Object.fromEntries(Object.entries(state.dailyTasks).filter(([day]) => days.has(day))),
    memories: state.memories.filter(({ captured, sourceMessageId }) => !captured && ids.has(sourceMessageId)),
  };
}

// --- Adding somebody's words to a state, and removing them

/** Adds what somebody has said to a state, each message at its place by time. */
export const withWords = <State extends Words>(state: State, words: Words): State =>
  words.messages.length === 0
    ? state
    : { ...withAnswers(state, words), messages: inOrder(state.messages, words.messages) };

/** Like `withWords`, for two who go on in their earlier pair. The added messages come last, where they are noticed. */
export const withLateWords = <State extends Words>(state: State, words: Words): State =>
  words.messages.reduce(
    (all, message) => (messageOf(all, message.id) ? all : withMessage(all, message)),
    words.messages.length === 0 ? state : withAnswers(state, words),
  );

const withAnswers = <State extends Words>(state: State, words: Words): State => ({
  ...state,
  scenarioSessions: together(state.scenarioSessions, words.scenarioSessions),
  dailyTasks: completed(state.dailyTasks, words.dailyTasks),
  memories: together(state.memories, words.memories).sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0)),
});

/**
 * Takes these messages out of the state, with the questions and photos that belong to them. The tasks of the day stay:
 * `rubyStreak` counts the days by them.
 */
export function withoutWords(state: SharedState, said: ChatMessage[]): SharedState {
  if (said.length === 0) return state;
  const { scenarioSessions, memories } = wordsIn(state, said);
  const ids = new Set(said.map(({ id }) => id));
  return {
    ...state,
    messages: state.messages.filter(({ id }) => !ids.has(id)),
    scenarioSessions: state.scenarioSessions.filter((session) => !scenarioSessions.includes(session)),
    memories: state.memories.filter((memory) => !memories.includes(memory)),
  };
}

function inOrder(there: ChatMessage[], said: ChatMessage[]): ChatMessage[] {
  const known = new Set(there.map(({ id }) => id));
  const all = [...there];
  for (const message of said) {
    if (known.has(message.id)) continue;
    const { createdAt = 0 } = message;
    all.splice(all.findLastIndex((each) => (each.createdAt ?? 0) <= createdAt) + 1, 0, message);
  }
  return all;
}

/** Two lists as one. A record that is in both lists gets the fields of both. */
function together<Each extends { id: string }>(there: Each[], brought: Each[]): Each[] {
  const coming = new Map(brought.map((record) => [record.id, record]));
  const standing = new Set(there.map(({ id }) => id));
  return [
    ...there.map((record) => completed(record, coming.get(record.id) ?? record)),
    ...brought.filter(({ id }) => !standing.has(id)),
  ];
}

/**
 * `there`, with the fields that only `brought` has. For example, each of the two records may hold the answer of another
 * person to the same question.
 */
function completed<Value>(there: Value, brought: Value): Value {
  if (there === undefined) return brought;
  if (!isRecord(there) || !isRecord(brought)) return there;
  const names = Object.keys({ ...brought, ...there });
  return Object.fromEntries(names.map((name) => [name, completed(there[name], brought[name])])) as Value;
}
