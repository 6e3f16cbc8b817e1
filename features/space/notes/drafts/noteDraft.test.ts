/*
 * Checks the life of a draft: written as text, read back, merged with what the partner saved, and
 * turned into a note or dropped. Most tests pass through the stored text, so they cover writing
 * and reading together. Versions of one line share an id, as the merge needs to tell a changed
 * line from an added one.
 */
import type { Note, NoteNode } from '@/domain/records/notes';
import { mergeNotes, noteBase, noteInLinesOf, noteVersion } from '@/store/notes/mergeNotes';
import {
  draftNote,
  leftNote,
  type NoteDraft,
  noteToCommit,
  restoreNoteDraft,
  writeNoteDraft,
} from './noteDraft';

const base: Note = { id: 'new', title: '', text: '', color: '#403022' };
const draftOf = (text: string): NoteDraft => ({
  document: { title: '', nodes: [{ id: 'a', type: 'paragraph', runs: [{ text }] }] },
  visibility: 'shared',
});
const draft = draftOf('Купить чай');
// These stop at different checks: nothing stored, broken JSON, another version, and a title that
// isn't text. What comes back is the content of `base`, which is empty here.
test.each([
  null,
  '{',
  '{"version":2}',
  '{"version":1,"document":{"title":1,"nodes":[]},"visibility":"shared"}',
])('%s is no draft', (text) =>
  expect(restoreNoteDraft(text, base).draft.document).toEqual({ title: '', nodes: [] }),
);

test('a submitted draft is consumed once its own text is there, whatever the partner has written beside it', () => {
  const line = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
  const note = (...document: NoteNode[]): Note => ({ ...base, id: 'sent', title: 'Дом', document });
  const begun = note(line('a', 'Ключ'));
  const document = { title: 'Дом', nodes: [line('a', 'Ключ у Оли')] };
  const text = writeNoteDraft({ document, visibility: 'shared', base: noteBase(begun) }, { id: 'sent' });
  const isConsumed = (...notes: Note[]) => restoreNoteDraft(text, begun, notes).consumed;
  // The id fits, but merging the draft into this note would still change line `a`, so the draft
  // isn't saved yet. In the next case the merge changes nothing, and the extra line `b` doesn't
  // matter.
  expect(isConsumed(note(line('a', 'Ключ'), line('b', 'Счётчики')))).toBe(false);
  expect(isConsumed(note(line('a', 'Ключ у Оли'), line('b', 'Счётчики')))).toBe(true);

  // This draft has no `base`, so the id alone decides. While no note has it, the draft is kept and
  // takes over the id `sent`. Once one does, the draft is consumed, even though the texts differ.
  const fresh = writeNoteDraft(draft, { id: 'sent' });
  expect(restoreNoteDraft(fresh, base)).toMatchObject({ consumed: false, draft, base: { id: 'sent' } });
  expect(restoreNoteDraft(fresh, base, [begun])).toMatchObject({ consumed: true, base });
});

test('a line of the partner’s that was deleted beside one’s own leaves no draft behind', () => {
  const note = (text: string): Note => ({
    ...base,
    title: 'Дом',
    document: [{ id: 'a', type: 'paragraph', runs: [{ text }] }],
  });
  const theirs = note('Ключ у Ани');
  const both = mergeNotes(noteBase(note('Ключ')), noteVersion(note('Ключ у Оли')), noteVersion(theirs));
  // Both people changed the same line in different ways, so the merge keeps two lines. The person
  // then deletes the partner's line, and `slice(0, 1)` leaves their own.
  expect(both.nodes).toHaveLength(2);
  const begun = noteBase(noteInLinesOf(both, theirs));
  const document = { ...both, nodes: both.nodes.slice(0, 1) };
  const text = writeNoteDraft({ document, visibility: 'shared', base: begun }, { id: base.id });
  const saved = draftNote(theirs, {
    document: mergeNotes(begun, document, noteVersion(theirs)),
    visibility: 'shared',
  });
  expect(saved.text).toBe('Ключ у Оли');
  expect(restoreNoteDraft(text, saved, [saved])).toMatchObject({ consumed: true });
});

test('a draft is continued with what the partner has saved meanwhile', () => {
  const line = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
  const begun: Note = { ...base, title: 'Дом', document: [line('a', 'Ключ')] };
  const document = { title: 'Дом', nodes: [line('a', 'Ключ у Оли')] };
  // There is no submitted mark, so the draft is continued and not tested for being saved. Line `b`
  // is missing from `base` as well as from the draft, so it counts as added by the partner, not as
  // deleted here.
  const text = writeNoteDraft({ document, visibility: 'shared', base: noteBase(begun) });
  const now: Note = { ...begun, document: [line('a', 'Ключ'), line('b', 'Счётчики')] };
  expect(restoreNoteDraft(text, now).draft.document.nodes).toEqual([
    line('a', 'Ключ у Оли'),
    line('b', 'Счётчики'),
  ]);
});

test('of a deleted note nothing is left but words that it lacked, or a copy for who was hiding it', () => {
  // `stored` is the note as it was when deleted, and `left` is the draft that was still open on
  // it.
  const leaves = (stored: NoteDraft, left: NoteDraft) => {
    const gone = draftNote(base, stored);
    return leftNote(writeNoteDraft({ ...left, base: noteBase(gone) }), gone) !== undefined;
  };
  const hidden: NoteDraft = { ...draft, visibility: 'private' };
  expect(leaves(draft, draft)).toBe(false);
  // The draft would share a hidden note, but nobody confirmed that. `unaskedDraft` makes it
  // private again, and then it equals the deleted note.
  expect(leaves(hidden, draft)).toBe(false);
  expect(leaves(hidden, draftOf('Купить чай и мёд'))).toBe(true);
  expect(leaves(draft, hidden)).toBe(true);
});

test('an empty new note is never made, an unchanged one not saved again, and an emptied one stays', () => {
  const saved = draftNote(base, draft);
  // Spaces count as empty. The last case shows that emptying a saved note is a change to store,
  // and that it gets a title in place of the missing one.
  expect(noteToCommit(base, draftOf('  '), base, false)).toBeUndefined();
  expect(noteToCommit(saved, draft, saved, true)).toBeUndefined();
  expect(noteToCommit(saved, draftOf(''), saved, true)?.title).toBe('Запись');
});
