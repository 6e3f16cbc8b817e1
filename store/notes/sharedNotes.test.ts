/*
 * Checks the excerpt, the content and the target of a note's card. The note says «Сейчас» and its
 * copy in the message says «Тогда», so each result shows which of the two it was taken from.
 */
import type { Note, NoteNode } from '@/domain/records/notes';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { sharedNoteExcerpt, sharedNoteTarget, sharedNoteView } from './sharedNotes';

const line = (text: string): NoteNode => ({ id: 'a', type: 'paragraph', runs: [{ text }] });
const note: Note = { id: 'n', title: 'Дом', color: '#ffffff', text: '', document: [line('Сейчас')] };
const copy = { sourceId: 'n', title: 'Дом', nodes: [line('Тогда')] };

test('an excerpt is one line of at most 160 characters', () => {
  const excerpt = (...nodes: unknown[]) => sharedNoteExcerpt({ nodes: nodes as NoteNode[] });
  expect(excerpt(line('а\n б '), { id: 'i', type: 'image', imageKey: 'city', caption: 'в' })).toBe('а б в');
  // The text is cut to 159 characters, which leaves the last of the 160 places for the ellipsis.
  expect(excerpt(line('а'.repeat(300)))).toBe(`${'а'.repeat(159)}…`);
  // The emoji takes two UTF-16 units, so the text is 160 long and has to be cut. A cut at 159
  // would split the emoji, so it goes as a whole.
  expect(excerpt(line(`${'а'.repeat(158)}😀`))).toBe(`${'а'.repeat(158)}…`);
  expect(excerpt(line('а'), line(''), line('б'))).toBe('а б');
  expect(sharedNoteExcerpt({})).toBe('');
  // A note without a title is called by its first line.
  expect(sharedNoteExcerpt({ title: 'а', nodes: [line('а '), line('б')] })).toBe('б');
});

test('a card shows its own copy, a message on its way the note, a forwarded one never', () => {
  const messages = [chatMessage({ id: 'first', sharedNote: copy })];
  const state = pairState({ notes: [note], messages });
  const reference = { sourceId: 'n' };
  // An empty list is a copy too, and must not be filled from the note.
  expect(sharedNoteView(state, { ...reference, nodes: [] }).nodes).toEqual([]);
  expect(sharedNoteView(state, reference)).toEqual({ ...copy, nodes: [line('Сейчас')] });
  expect(sharedNoteView(state, { ...reference, sourceMessageId: 'first' })).toEqual(copy);
  // The note itself is still there and readable, but its present text must not appear in place of
  // the lost copy.
  const lost = { ...reference, sourceMessageId: 'gone' };
  expect(sharedNoteView(state, lost)).toEqual({ ...lost, title: 'Запись', nodes: [] });
});

test('a card opens the note while it may be read, else the copy', () => {
  expect(sharedNoteTarget(pairState({ notes: [note] }), copy, 'm')).toEqual({ note, readOnly: false });
  const hidden = pairState({ notes: [{ ...note, visibility: 'private', owner: 'partner' }] });
  // The id comes from the message, so it differs from that of the hidden note.
  expect(sharedNoteTarget(hidden, copy, 'm')).toMatchObject({
    note: { id: 'shared-note:m', title: 'Дом', document: copy.nodes },
    readOnly: true,
  });
});
