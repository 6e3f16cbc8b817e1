/*
 * Checks the sentence that the deletion sheet shows for notes and wishes in different states of
 * sharing. Each row gives a deletion, the options for mounting the screen and the whole expected
 * text, or undefined where the sheet should say nothing. The rows with `confirmedState` have a
 * shared note on the device that the server's state lacks or still holds as private, and expect
 * silence.
 */
import { screen } from '@testing-library/react-native';
import { alone } from '@/cloud/testing/accountSnapshot';
import type { Note } from '@/domain/records/notes';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen, type ScreenOptions } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { DeletionSheet } from './DeletionSheet';

const note: Note = { id: 'n', title: 'Сюрприз', text: '', color: '#ffffff', owner: 'me' };
const state = pairState({ notes: [note], wishes: [wish()] });
const hidden = pairState({ notes: [{ ...note, visibility: 'private' }] });
const ofNote = { type: 'NOTE_DELETE', id: 'n' } as const;
/**
 * `sourceId` repeats the id of `note`, so this message counts as a copy of it even while the note
 * itself is private.
 */
const copy = chatMessage({ id: 'sent', sharedNote: { sourceId: 'n', title: 'Сюрприз', nodes: [] } });
const inDialogue = 'То, что уже в диалоге, останется там.';
const ofNotes = `${inDialogue} Дописанное позже исчезнет.`;

type Deletion = Parameters<typeof DeletionSheet>[0]['deletion'];

test.each<[string, Deletion, ScreenOptions, string | undefined]>([
  ['a note', ofNote, { state }, `Исчезнет из «Заметок» у вас обоих. ${ofNotes}`],
  ['a note without a partner', ofNote, { state, account: alone }, ofNotes],
  ['a private note', ofNote, { state: hidden }, undefined],
  ['a private note that was sent by hand', ofNote, { state: { ...hidden, messages: [copy] } }, ofNotes],
  ['a note that was never sent', ofNote, { state, sync: { confirmedState: pairState() } }, undefined],
  ['a note before it was shared', ofNote, { state, sync: { confirmedState: hidden } }, undefined],
  [
    'a wish',
    { type: 'WISH_DELETE', id: 'sea' },
    { state },
    `Исчезнет из «Желаний» у вас обоих. ${inDialogue} Сохранятся название и описание.`,
  ],
])('whoever deletes %s reads what goes and what stays', async (_, deletion, options, text) => {
  const nothing = () => {};
  await mountScreen(
    <DeletionSheet title="Удалить?" deletion={deletion} onConfirm={nothing} onClose={nothing} />,
    { reducedMotion: true, ...options },
  );
  // Looks for either possible opening, so that a sentence shown by mistake is also found in the
  // rows that expect none.
  const said = screen.queryByText(/^(?:Исчезнет|То,)/);
  // A string given to `getByText` must match the whole text, so getting the same element proves
  // the full wording and not just its beginning.
  expect(said).toBe(text === undefined ? null : screen.getByText(text));
});
