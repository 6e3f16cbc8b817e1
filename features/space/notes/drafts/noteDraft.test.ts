import type { Note, NoteNode } from '@/domain/records/notes';
import { noteBase } from '@/store/notes/mergeNotes';
import { draftNote, type NoteDraft, noteToCommit, restoreNoteDraft, writeNoteDraft } from './noteDraft';

const base: Note = { id: 'new', title: '', text: '', color: '#403022' };
const draftOf = (text: string): NoteDraft => ({
  document: { title: '', nodes: [{ id: 'a', type: 'paragraph', runs: [{ text }] }] },
  visibility: 'shared',
});
const draft = draftOf('Купить чай');
const stored = (text: string, updatedAt: number) => ({
  ...draftNote(base, draftOf(text)),
  id: 'sent',
  updatedAt,
});

test.each([
  null,
  '{',
  '{"version":2}',
  '{"version":1,"document":{"title":1,"nodes":[]},"visibility":"shared"}',
])('%s is no draft', (text) =>
  expect(restoreNoteDraft(text, base).draft.document).toEqual({ title: '', nodes: [] }),
);

test.each([
  ['the same content', [stored('Купить чай', 1)], true],
  ['a later change', [stored('Купить кофе', 100)], true],
  ['an older version', [stored('Купить кофе', 99)], false],
  ['no such note', [], false],
])('a submitted draft, and %s in the state', (_, notes, consumed) => {
  const restored = restoreNoteDraft(writeNoteDraft(draft, { id: 'sent', at: 100 }), base, notes);
  expect(restored).toMatchObject(consumed ? { consumed, base } : { consumed, draft, base: { id: 'sent' } });
});

test('a draft is continued with what the partner has saved meanwhile', () => {
  const line = (id: string, text: string): NoteNode => ({ id, type: 'paragraph', runs: [{ text }] });
  const begun: Note = { ...base, title: 'Дом', document: [line('a', 'Ключ')] };
  const document = { title: 'Дом', nodes: [line('a', 'Ключ у Оли')] };
  const text = writeNoteDraft({ document, visibility: 'shared', base: noteBase(begun) });
  const now: Note = { ...begun, document: [line('a', 'Ключ'), line('b', 'Счётчики')] };
  expect(restoreNoteDraft(text, now).draft.document.nodes).toEqual([
    line('a', 'Ключ у Оли'),
    line('b', 'Счётчики'),
  ]);
});

test('an empty new note is never made, an unchanged one not saved again, and an emptied one stays', () => {
  const saved = draftNote(base, draft);
  expect(noteToCommit(base, draftOf('  '), base, false)).toBeUndefined();
  expect(noteToCommit(saved, draft, saved, true)).toBeUndefined();
  expect(noteToCommit(saved, draftOf(''), saved, true)?.title).toBe('Запись');
});
