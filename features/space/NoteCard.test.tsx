import { screen } from '@testing-library/react-native';
import type { NoteNode } from '@/domain/records/notes';
import { mountScreen } from '@/host/testing/mountScreen';
import { documentNote } from '@/store/notes/noteDocument';
import { normalizeNote } from '@/store/notes/noteOperations';
import { NoteCard } from './NoteCard';

const long =
  'Спросить в пансионате, можно ли приехать с собакой, сколько стоит завтрак и есть ли у них велосипеды';

test.each([
  ['is the title stands there once', 'Покупки ', /^Покупки/, 1],
  ['is longer than the title stays below it', long, /^Спросить/, 2],
])('a first line that %s', async (_, first, shown, times) => {
  const nodes = [first, 'К ужину'].map(
    (text, index): NoteNode => ({ id: `${index}`, type: 'paragraph', runs: [{ text }] }),
  );
  const note = normalizeNote(documentNote({ id: 'n', title: '', text: '', color: '' }, { title: '', nodes }));
  await mountScreen(<NoteCard note={note} onOpen={() => {}} onCheck={() => {}} />);
  expect(screen.getAllByText(shown)).toHaveLength(times);
  expect(screen.getByText('К ужину')).toBeOnTheScreen();
});
