import type { Visibility } from '@/domain/base/common';
import type { Memory } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';

export type SpaceEntry =
  { kind: 'note' | 'list'; value: Note } | { kind: 'wish'; value: Wish } | { kind: 'memory'; value: Memory };

export type SpaceFilter = 'all' | SpaceEntry['kind'];

export function canReadEntry(record: { visibility?: Visibility; owner?: Person }, person: Person): boolean {
  return record.visibility !== 'private' || record.owner === person;
}

/** Only the author of an entry may make it private. Very old entries don't name their author, so either partner may. */
export const mayHideEntry = ({ owner }: { owner?: Person }, person: Person): boolean =>
  owner === undefined || owner === person;

/** Notes stored before there were kinds are lists when they have something to tick. */
export function noteIsList(note: Pick<Note, 'kind' | 'checks'>): boolean {
  return note.kind ? note.kind === 'list' : Boolean(note.checks?.length);
}

function admits(filter: SpaceFilter, kind: SpaceEntry['kind']): boolean {
  return filter === 'all' || filter === kind || (filter === 'note' && kind === 'list');
}

/**
 * What the active person may read, newest first. Entries of the same time stay in their stored order, the
 * kinds taking turns: first note, first wish, first memory, second note …
 */
export function collectEntries(
  state: Pick<PairState, 'activePerson' | 'notes' | 'wishes' | 'memories'>,
  filter: SpaceFilter = 'all',
): SpaceEntry[] {
  const entries: { entry: SpaceEntry; place: number }[] = [];
  state.notes.forEach((value, index) => {
    if (!canReadEntry(value, state.activePerson)) return;
    entries.push({ entry: { kind: noteIsList(value) ? 'list' : 'note', value }, place: index * 3 });
  });
  state.wishes.forEach((value, index) => {
    entries.push({ entry: { kind: 'wish', value }, place: index * 3 + 1 });
  });
  state.memories.forEach((value, index) => {
    entries.push({ entry: { kind: 'memory', value }, place: index * 3 + 2 });
  });

  const time = ({ value }: SpaceEntry) => value.updatedAt ?? value.createdAt ?? 0;
  return entries
    .filter(({ entry }) => admits(filter, entry.kind))
    .sort((a, b) => time(b.entry) - time(a.entry) || a.place - b.place)
    .map(({ entry }) => entry);
}
