import { Refusal } from '@/server/functions/refusal';
import { summaryOf } from './longFields';
import type { SharedState } from './sharedState';
import type { Plan } from './stateStore';

/** In characters of JSON. Ten years of daily use come to nine million, their dialogue apart. */
export const pairLimits = {
  /** A thousand pages, or some minutes of drawing without a pause. */
  record: 1_000_000,
  pair: 60_000_000,
};

const sizeOf = (state: SharedState): number =>
  Object.values(state)
    .flatMap((value) => summaryOf(value)?.parts ?? [])
    .reduce((sum, [, length]) => sum + length, 0);

/** Who fills a pair without end would have every server that reads it hold up others. What makes it smaller may pass. */
export function checkSize(before: SharedState, { state, change, fields }: Plan): void {
  const { record, pair } = pairLimits;
  const old = new Set(change.removed);
  const messages = change.added.filter((line) => !old.has(line));
  const isTooLong =
    messages.some(({ message }) => JSON.stringify(message).length > record) ||
    fields.some(({ added }) => added.some(({ length }) => length > record));
  const size = sizeOf(state);
  if (isTooLong || (size > pair && size > sizeOf(before))) throw new Refusal('TOO_LARGE', 413);
}
