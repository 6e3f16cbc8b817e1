/*
 * Checks the order, the reading rule for notes and the filters of `collectEntries` on one small
 * state.
 */
import type { Memory } from '@/domain/records/moments';
import type { Note } from '@/domain/records/notes';
import type { Wish } from '@/domain/records/wishes';
import { collectEntries, type SpaceFilter } from './sharedRecords';

const note = (id: string, more: Partial<Note> = {}) => ({ id, text: '', ...more }) as Note;

test('lists what a person may read, newest first, the kinds taking turns', () => {
  const state = {
    activePerson: 'me' as const,
    notes: [
      note('secret', { visibility: 'private', owner: 'partner' }),
      note('mine', { visibility: 'private', owner: 'me' }),
      note('old list', { checks: [{ text: 'Хлеб', done: false }] }),
      note('newest', { kind: 'note', checks: [{ text: 'Хлеб', done: false }], createdAt: 1, updatedAt: 9 }),
    ],
    wishes: [{ id: 'wish 0' }, { id: 'wish 1', visibility: 'private', owner: 'partner' }] as Wish[],
    memories: [{ id: 'memory 0' }, { id: 'new memory', createdAt: 5 }] as Memory[],
  };
  const ids = (filter?: SpaceFilter) => collectEntries(state, filter).map(({ value }) => value.id);
  // The times are 9, 5 and then 0 for the rest, which follow by place: 1, 2, 3, 4, 6. Places count
  // unreadable notes too, so "secret" leaves 0 empty. Wishes are listed whatever their visibility.
  expect(ids()).toEqual(['newest', 'new memory', 'wish 0', 'memory 0', 'mine', 'wish 1', 'old list']);
  // Lists count as notes here, but "newest" is no list despite its checks, because a stored kind
  // decides first.
  expect(ids('note')).toEqual(['newest', 'mine', 'old list']);
  expect(ids('list')).toEqual(['old list']);
  expect(ids('wish')).toEqual(['wish 0', 'wish 1']);
});
