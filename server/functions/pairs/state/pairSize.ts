import type { PairState, Person } from '@/domain/records/pairState';
import { Refusal } from '@/server/functions/refusal';
import { type DialogueChange, isReadAlways, lengthOfLines, lengthOfMessage } from './dialogue';
import { viewsOf } from './fieldRows';
import { alwaysRead, summaryOf } from './longFields';
import { sectionOf } from './sections';
import type { SharedState } from './sharedState';
import type { Plan, StoredState } from './stateStore';

/**
 * In characters of JSON. Ten years of daily use come to nine million, and their dialogue to 23 million. An instance has
 * room for a start of a pair that has reached all of these.
 */
export const pairLimits = {
  /** A thousand pages, or some minutes of drawing without a pause. */
  record: 1_000_000,
  pair: 16_000_000,
  /** Two hundred years of such a dialogue, or twenty of one that is ten times as busy. */
  dialogue: 500_000_000,
  /** What is pinned or open in it, with the cards of a month. Every server that has to do with the pair reads that. */
  kept: 2_000_000,
  /** The calendar and other lists that are read whole with every request: some thousand plans. */
  lists: 1_000_000,
  /** Two thousand pages. A start has to look into them for what is private, and so has whoever leaves. */
  notes: 2_000_000,
};

/** Of a long field, as far as this person gets to see it. */
export const lengthFor = (person: Person, field: unknown): number => summaryOf(field)?.[person].length ?? 0;

export const sizeFor = (person: Person, state: SharedState): number =>
  Object.values(state).reduce<number>((sum, field) => sum + lengthFor(person, field), 0);

/** The same of the lists that are read with every request. */
export function listsFor(person: Person, { projections }: StoredState, state: SharedState): number {
  const view = viewsOf(state, projections).of(person);
  return [...alwaysRead].reduce((sum, field) => sum + sectionOf(view[field as keyof PairState]).length, 0);
}

/** How much there would be of what every server reads of the dialogue; nothing unless it gets more. */
function keptBesides({ dialogue }: StoredState, { added, removed }: DialogueChange): number {
  const more = lengthOfLines(added.filter(isReadAlways)) - lengthOfLines(removed.filter(isReadAlways));
  if (more <= 0) return 0;
  return more + lengthOfLines([...new Set([...dialogue.kept, ...dialogue.activities])]);
}

/**
 * Refuses what makes a pair too large: each server that reads it would hold up others. What makes it smaller may pass, and
 * what somebody can't see doesn't count for them, since they could make no room.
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
  // Adding them up takes a while, and as long as each is short there is no need to.
  const mayFill = fields.some(
    ({ field, content }) => alwaysRead.has(field) && content.length > lists / alwaysRead.size,
  );
  const isTooMuch =
    isMore((each) => sizeFor(person, each), pair) ||
    isMore((each) => lengthFor(person, each.notes), notes) ||
    (mayFill && isMore((each) => listsFor(person, before, each), lists)) ||
    keptBesides(before, change) > kept;
  if (isTooLong) throw new Refusal('TOO_LARGE', 413);
  if (isTooMuch) throw new Refusal('PAIR_FULL', 413);
  if (growth > 0 && before.dialogueLength + growth > dialogue) throw new Refusal('DIALOGUE_FULL', 413);
}
