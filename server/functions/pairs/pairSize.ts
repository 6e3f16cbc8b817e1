import { Refusal } from '@/server/functions/refusal';
import { type DialogueChange, isKept, lengthOfLines, lengthOfMessage } from './dialogue';
import { summaryOf } from './longFields';
import type { SharedState } from './sharedState';
import type { Plan, StoredState } from './stateStore';

/** In characters of JSON. Ten years of daily use come to nine million, and their dialogue to 23 million. */
export const pairLimits = {
  /** A thousand pages, or some minutes of drawing without a pause. */
  record: 1_000_000,
  pair: 60_000_000,
  /** Two hundred years of such a dialogue, or twenty of one that is ten times as busy. */
  dialogue: 500_000_000,
  /** What is pinned or open in it. Every server that has to do with the pair reads that. */
  kept: 10_000_000,
  /** Of a list or map that is read whole with every request, such as the calendar: many thousands of plans. */
  field: 4_000_000,
};

const sizeOf = (state: SharedState): number =>
  Object.values(state)
    .flatMap((value) => summaryOf(value)?.parts ?? [])
    .reduce((sum, [, length]) => sum + length, 0);

/** How much there would be of what is kept; nothing unless it gets more. */
function keptBesides({ dialogue }: StoredState, { added, removed }: DialogueChange): number {
  const more = lengthOfLines(added.filter(isKept)) - lengthOfLines(removed.filter(isKept));
  return more > 0 ? lengthOfLines(dialogue.kept) + more : 0;
}

/** Refuses what makes a pair too large: each server that reads it would hold up others. What makes it smaller may pass. */
export function checkSize(before: StoredState, { state, change, growth, fields }: Plan): void {
  const { record, pair, dialogue, kept, field: longest } = pairLimits;
  const old = new Set(change.removed);
  const isTooLong =
    change.added.some((line) => !old.has(line) && lengthOfMessage(line.message) > record) ||
    fields.some(({ added }) => added.some(({ length }) => length > record));
  const size = sizeOf(state);
  const lengthBefore = (field: string) =>
    JSON.stringify(before.state[field as keyof SharedState])?.length ?? 0;
  const isTooMuch =
    (size > pair && size > sizeOf(before.state)) ||
    fields.some(({ field, content }) => content.length > longest && content.length > lengthBefore(field)) ||
    keptBesides(before, change) > kept;
  if (isTooLong || isTooMuch) throw new Refusal('TOO_LARGE', 413);
  if (growth > 0 && before.dialogueLength + growth > dialogue) throw new Refusal('DIALOGUE_FULL', 413);
}
