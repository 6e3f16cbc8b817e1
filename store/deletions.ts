import { fieldOf } from '@/domain/base/edits';
import { hashUnits } from '@/domain/base/hash';
import { fieldsOf, isText, isWritten } from '@/domain/base/shapes';
import type { PairState } from '@/domain/records/pairState';
import { lineFields, momentFields, noteFields, planFields, wishFields } from '@/domain/records/writtenFields';
import { wishDescription } from '@/domain/space/wishes';
import type { ActionOf, StoreAction } from './actions';
import { hasRuns, legacyNodes, lineText } from './notes/noteDocument';
import { syncDependsOn } from './resources';

type AnyDeletion = Extract<StoreAction['type'], `${string}_DELETE`>;

/**
 * Nobody deletes what they have not seen. A deletion may reach the server long after the person pressed the button, and
 * the partner may have written something in the record meanwhile. Then the record stays. Photos are deleted without
 * this rule, and for messages there is `hasUnseenAnswer`.
 */
export type Deletion = ActionOf<Exclude<AnyDeletion, 'MEMORY_DELETE' | 'MESSAGE_DELETE'>>;

const written = {
  NOTE_DELETE: [noteFields, lineFields],
  WISH_DELETE: [wishFields],
  EVENT_DELETE: [planFields],
  MOMENT_DELETE: [momentFields],
} satisfies Record<Deletion['type'], object[]>;

export const isDeletion = (action: StoreAction): action is Deletion => Object.hasOwn(written, action.type);

/** A text in a record that somebody would miss if the record were deleted, and the field in which it stands. */
type Word = { field: string; text: string };

const isMissed = ([, how]: [string, string]) => how === 'words' || how === 'photo';

const textsIn = (value: unknown) => (isText(value) ? [value] : Object.values(value ?? {})).filter(isWritten);

function wordsOf<Entry extends { id: string }>(record: Entry, fields: Record<string, string>): Word[] {
  const missed = Object.entries(fields).filter(isMissed);
  return missed.flatMap(([field, how]) => {
    const value = fieldOf(record, field);
    // The address of a photo changes when it is uploaded, so the photo is known by its record and field instead.
    const words = how === 'photo' && value ? `${record.id} ${field}` : value;
    return textsIn(words).map((text) => ({ field, text }));
  });
}

const withId = <Entry extends { id: string }>(entries: readonly Entry[], id: string) =>
  entries.filter((entry) => entry.id === id);

/** The texts of the record that a deletion names. None if the record is gone. */
function wordsIn(state: PairState, { type, id }: Deletion): Word[] {
  switch (type) {
    case 'NOTE_DELETE':
      return withId(state.notes, id).flatMap((note) => [
        ...wordsOf(note, noteFields),
        ...legacyNodes(note).flatMap((node) =>
          wordsOf(hasRuns(node) ? { ...node, runs: lineText(node) } : node, lineFields),
        ),
      ]);
    case 'WISH_DELETE':
      return withId(state.wishes, id).flatMap((wish) => {
        const words = wordsOf({ ...wish, description: wishDescription(wish) }, wishFields);
        // A text that comes from the preview of the link was written by neither of the two, so nobody would miss it.
        return words.filter(({ field, text }) => text !== fieldsOf(wish.linkPreview)[field]);
      });
    case 'EVENT_DELETE':
      return withId(state.sharedEvents, id).flatMap((event) => wordsOf(event, planFields));
    case 'MOMENT_DELETE':
      return withId(state.savedMoments, id).flatMap((moment) => wordsOf(moment, momentFields));
  }
}

const markOf = ({ text }: Word) => hashUnits(text.trim()).toString(36);

/** Whether the record says something that the person who deletes it hadn't seen. */
export function isTooLate(state: PairState, action: StoreAction): boolean {
  if (!isDeletion(action) || !Array.isArray(action.seen)) return false;
  const seen = new Set(action.seen);
  return wordsIn(state, action).some((word) => seen.has(word.field) && !seen.has(markOf(word)));
}

/**
 * Adds to a deletion which texts of the record this device knows: those that the server has confirmed, and those of
 * every save that still waits to be sent. Any other action comes back as it is.
 */
export function withSeen(
  action: StoreAction,
  confirmed: PairState,
  waiting: readonly StoreAction[],
  reduce: (state: PairState, action: StoreAction) => PairState,
): StoreAction {
  if (!isDeletion(action)) return action;
  let state = confirmed;
  // Beside the hashes, `seen` holds the names of the fields that this version of the application knows. `isTooLate`
  // ignores texts in any other field: a phone that can't show them could otherwise never delete the record.
  const known = written[action.type].flatMap((fields) => Object.entries(fields).filter(isMissed));
  const seen = new Set([...known.map(([field]) => field), ...wordsIn(state, action).map(markOf)]);
  for (const earlier of waiting) {
    if (!syncDependsOn(earlier, action)) continue;
    state = reduce(state, earlier);
    for (const word of wordsIn(state, action)) seen.add(markOf(word));
  }
  return { ...action, seen: [...seen] };
}
