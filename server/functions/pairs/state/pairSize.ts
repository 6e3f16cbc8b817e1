import type { PairState, Person } from '@/domain/records/pairState';
import { Refusal } from '@/server/functions/refusal';
import { privateLists } from '@/store/privateEntries';
import { type DialogueChange, isReadAlways, lengthOfLines, lengthOfMessage } from './dialogue';
import { viewsOf } from './fieldRows';
import { alwaysRead, summaryOf } from './longFields';
import { sectionOf } from './sections';
import type { SharedState } from './sharedState';
import type { Plan, StoredState } from './stateStore';

/**
 * In characters of JSON. Ten years of daily use come to seven million, and their dialogue to 23 million. Of a long
 * dialogue, servers read only a part. With higher limits for the rest, they may have too little memory for a pair.
 */
export const pairLimits = {
  /** One message or other record: a thousand pages of text. */
  record: 1_000_000,
  pair: 16_000_000,
  /** Two hundred years of daily use, or twenty if the two write ten times as much. */
  dialogue: 500_000_000,
  /**
   * Pinned messages, open ones such as an invitation, and those of the last month about activities. Every server that
   * loads the pair reads them all.
   */
  kept: 2_000_000,
  /** The calendar and other lists that are read whole with every request: some thousand plans. */
  lists: 1_000_000,
  /**
   * Two thousand pages. All notes, like any long list with private entries, have to be looked through for these whenever
   * a phone starts, and when somebody leaves the pair.
   */
  notes: 2_000_000,
};

/** How much of a field this person gets to see. Fields that are read with every state count as 0 (`longFields.ts`). */
const lengthFor = (person: Person, field: unknown): number => summaryOf(field)?.[person].length ?? 0;

/** These don't count: any word may add to them, up to limits of their own, and nobody can make room there. */
const growing: ReadonlySet<string> = new Set<keyof SharedState>(['rewardCounts', 'pointHistory']);

export const sizeFor = (person: Person, state: SharedState): number =>
  Object.entries(state).reduce(
    (sum, [field, value]) => (growing.has(field) ? sum : sum + lengthFor(person, value)),
    0,
  );

/** The length of what the limit `notes` is for, as far as this person gets to see it. */
export const notesFor = (person: Person, state: SharedState): number =>
  privateLists.reduce((sum, list) => sum + lengthFor(person, state[list]), 0);

/** The length of the lists in `alwaysRead`, as far as this person gets to see them. */
export function listsFor(person: Person, { projections }: StoredState, state: SharedState): number {
  const view = viewsOf(state, projections).of(person);
  return [...alwaysRead].reduce((sum, field) => sum + sectionOf(view[field as keyof PairState]).length, 0);
}

/** The length of all messages that the limit `kept` is for, after this change; 0 if the change doesn't add to it. */
function keptBesides({ dialogue }: StoredState, { added, removed }: DialogueChange): number {
  const more = lengthOfLines(added.filter(isReadAlways)) - lengthOfLines(removed.filter(isReadAlways));
  if (more <= 0) return 0;
  // After a search, this server may hold years of messages about activities.
  const held = new Set([...dialogue.kept, ...dialogue.activities]);
  return more + lengthOfLines([...held].filter(isReadAlways));
}

/**
 * Refuses what makes a pair too large. A change that makes it smaller may pass. What a person can't see doesn't count
 * for them, since they couldn't make room there.
 */
export function checkSize(
  person: Person,
  before: StoredState,
  { state, change, growth, fields }: Plan,
): void {
  const { record, pair, dialogue, kept, lists, notes } = pairLimits;
  const old = new Set(change.removed);
  const isTooLong =
    change.added.some((line) => !old.has(line) && lengthOfMessage(line.message) > record) ||
    fields.some(({ added }) => added.some(({ length }) => length > record));
  const isMore = (length: (state: SharedState) => number, most: number) => {
    const after = length(state);
    return after > most && after > length(before.state);
  };
  // Adding up the lists takes a while, and isn't needed as long as each of them is short.
  const mayFill = fields.some(
    ({ field, content }) => alwaysRead.has(field) && content.length > lists / alwaysRead.size,
  );
  const isTooMuch =
    isMore((each) => sizeFor(person, each), pair) ||
    isMore((each) => notesFor(person, each), notes) ||
    (mayFill && isMore((each) => listsFor(person, before, each), lists)) ||
    keptBesides(before, change) > kept;
  if (isTooLong) throw new Refusal('TOO_LARGE', 413);
  if (isTooMuch) throw new Refusal('PAIR_FULL', 413);
  if (growth > 0 && before.dialogueLength + growth > dialogue) throw new Refusal('DIALOGUE_FULL', 413);
}
