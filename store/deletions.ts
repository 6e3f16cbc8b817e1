import { hashUnits } from '@/domain/base/hash';
import type { PairState } from '@/domain/records/pairState';
import { wishDescription } from '@/domain/space/wishes';
import type { ActionOf, StoreAction } from './actions';
import { hasRuns, legacyNodes, lineText } from './notes/noteDocument';
import { syncDependsOn } from './resources';

/**
 * Nobody deletes what they have not seen. A deletion may come long after it was pressed, and the partner may have
 * written something there by then: it stays, as it does when the deletion comes first and the save brings it back.
 */
export type Deletion = ActionOf<'NOTE_DELETE' | 'WISH_DELETE' | 'EVENT_DELETE' | 'MOMENT_DELETE'>;

const types = new Set<string>([
  'NOTE_DELETE',
  'WISH_DELETE',
  'EVENT_DELETE',
  'MOMENT_DELETE',
] satisfies Deletion['type'][]);

export const isDeletion = (action: StoreAction): action is Deletion => types.has(action.type);

const withId = <Entry extends { id: string }>(entries: readonly Entry[], id: string) =>
  entries.filter((entry) => entry.id === id);

function textsIn(state: PairState, { type, id }: Deletion): (string | undefined)[] {
  switch (type) {
    case 'NOTE_DELETE':
      return withId(state.notes, id).flatMap((note) => [
        note.title,
        ...legacyNodes(note).flatMap((node) => {
          if (hasRuns(node)) return lineText(node);
          return node.type === 'image' ? [node.id, node.caption] : node.url;
        }),
      ]);
    case 'WISH_DELETE':
      // What the page behind the link says about itself, nobody has written.
      return withId(state.wishes, id).flatMap(({ linkPreview: page, ...wish }) => [
        wish.title === page?.title ? '' : wish.title,
        wishDescription(wish) === page?.description ? '' : wishDescription(wish),
        wish.link,
      ]);
    case 'EVENT_DELETE':
      return withId(state.sharedEvents, id).flatMap(({ title, note }) => [title, note]);
    case 'MOMENT_DELETE':
      return withId(state.savedMoments, id).flatMap(({ answers, mediaIds }) => [
        answers.me,
        answers.partner,
        ...mediaIds,
      ]);
  }
}

/** A mark of every text and photo in the record. None once it is gone. */
export function wordsIn(state: PairState, deletion: Deletion): string[] {
  const texts = textsIn(state, deletion).flatMap((text) => text?.trim() || []);
  return [...new Set(texts)].map((text) => hashUnits(text).toString(36));
}

/** Whether the record says something that the person who deletes it hadn't seen. */
export function isTooLate(state: PairState, action: StoreAction): boolean {
  if (!isDeletion(action) || !Array.isArray(action.seen)) return false;
  const seen = new Set(action.seen);
  return wordsIn(state, action).some((mark) => !seen.has(mark));
}

/**
 * A deletion with all that this device knows of the record: what is confirmed, and every version that is on its way.
 * Any other action as it is.
 */
export function withSeen(
  action: StoreAction,
  confirmed: PairState,
  waiting: readonly StoreAction[],
  reduce: (state: PairState, action: StoreAction) => PairState,
): StoreAction {
  if (!isDeletion(action)) return action;
  let state = confirmed;
  const seen = new Set(wordsIn(state, action));
  for (const earlier of waiting) {
    if (!syncDependsOn(earlier, action)) continue;
    state = reduce(state, earlier);
    for (const mark of wordsIn(state, action)) seen.add(mark);
  }
  return { ...action, seen: [...seen] };
}
