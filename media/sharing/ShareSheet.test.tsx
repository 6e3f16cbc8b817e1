/*
 * Presses the sheet's buttons on a mounted screen and checks where the content ends up: in the
 * pair's dialogue, in a file for other applications, or in a field to copy from. `share` mounts
 * `Owner`, presses one button and returns what the screen has recorded, together with the `onSent`
 * mock. The hand-over of files is mocked and set up anew before each test. The test of the
 * connection mounts `Owner` itself, since it has to change the line after the press.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Share } from 'react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import { noteCardId } from '@/store/notes/sharedNotes';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { ShareSheet } from './ShareSheet';
import type { SharePayload } from './sharePayload';

/**
 * Takes the payload away once the sheet reports that it has closed, as a real screen would.
 * `NoticeHost` stands beside the sheet and not inside it, so a notice can still be read and
 * pressed after the sheet has gone.
 */
function Owner({ given, onSent }: { given: SharePayload; onSent: () => void }) {
  const [open, setOpen] = useState(true);
  return (
    <>
      <NoticeHost />
      <ShareSheet payload={open ? given : null} onClose={() => setOpen(false)} onSent={onSent} />
    </>
  );
}

/**
 * The text is empty unless a test gives one, and `leavesAsFile` depends on that: a drawing with
 * words would leave as text. The default state is built anew for each call, so no test sees
 * another's messages.
 */
async function share(given: Partial<SharePayload>, button: string, state = pairState()) {
  const onSent = jest.fn();
  const payload = { title: 'Фото', text: '', private: false, ...given };
  const app = await mountScreen(<Owner given={payload} onSent={onSent} />, { state, reducedMotion: true });
  await act(async () => fireEvent.press(screen.getByLabelText(button)));
  return { ...app, onSent };
}

const handOver = jest.spyOn(fileSharing, 'share');
// One spy serves the whole file. Without the reset, calls from an earlier test would still count
// in `lastCall` and `not.toHaveBeenCalled`.
beforeEach(() => {
  handOver.mockReset().mockResolvedValue();
  jest.spyOn(fileSharing, 'isAvailable').mockResolvedValue(true);
});

test('a text goes into the dialogue, which opens', async () => {
  const app = await share({ text: 'Смотри' }, 'В наш диалог');
  expect(app.state().messages.at(-1)).toMatchObject({ from: 'me', text: 'Смотри' });
  expect(app.onSent).toHaveBeenCalledTimes(1);
  expect(app.toasts).toEqual(['Отправлено в ваш диалог.']);
});

test('what is said to be sent is corrected when there is no connection, and when it is refused', async () => {
  const line = slowLine(pairState());
  const sheet = <Owner given={{ title: 'Фото', text: 'Смотри', private: false }} onSent={jest.fn()} />;
  await mountScreen(line.over(sheet), { reducedMotion: true });
  await act(async () => fireEvent.press(screen.getByLabelText('В наш диалог')));
  await line.change({ phase: 'offline' });
  expect(screen.getByText('Отправится, когда появится связь')).toBeOnTheScreen();
  await line.change({ phase: 'sending' });
  expect(screen.getByText('Отправлено в ваш диалог.')).toBeOnTheScreen();
  await line.refuse('DIALOGUE_FULL');
  expect(screen.getByText(/^Не удалось отправить/)).toBeOnTheScreen();
});

test('after a wish the dialogue opens only when it is asked for', async () => {
  const message = { text: 'Желание: море', sharedWish: { sourceId: 'w', title: 'море', description: '' } };
  // The two texts differ on purpose. `send` spreads `message` last, so its shorter text wins over
  // the payload's, and the expected list also demands that exactly one action was dispatched.
  const app = await share({ text: 'Желание: море, и подробности', message }, 'В наш диалог');
  expect(app.actions).toMatchObject([{ message }]);
  expect(app.onSent).not.toHaveBeenCalled();
  fireEvent.press(screen.getByText('Перейти в диалог'));
  expect(app.onSent).toHaveBeenCalledTimes(1);
});

// One card means that `justSent` found the earlier message and `send` reused its id; two mean that
// a new id was made. The limit is strict: a card aged exactly 600,000 ms is already too old to be
// reused.
test.each([
  ['was sent a moment ago', 1, {}, 'shared'],
  ['has come from the partner', 2, { from: 'partner' }, 'shared'],
  ['was sent ten minutes ago', 2, { createdAt: Date.now() - 600_000 }, 'shared'],
  ['is hidden from the partner', 2, {}, 'private'],
] as const)('a note is shared whose card %s: then there are %i', async (_, cards, card, visibility) => {
  // The photo has another address once it is uploaded.
  const cardWith = (uri: string) => ({
    sharedNote: {
      sourceId: 'n',
      title: 'Домик',
      nodes: [{ id: 'p', type: 'image' as const, caption: '', uri }],
    },
  });
  // `card` is spread last, so a row can replace the sender or the time set above it.
  const there = chatMessage({
    id: noteCardId('n'),
    createdAt: Date.now(),
    ...cardWith('brenta-file:remote/house.jpg'),
    ...card,
  });
  const note = { id: 'n', title: 'Домик', text: '', color: '#403022', owner: 'me', visibility } as const;
  const message = cardWith('file:///app/documents/brenta-photos/house.jpg');
  const app = await share({ message }, 'В наш диалог', pairState({ messages: [there], notes: [note] }));
  expect(app.state().messages).toHaveLength(cards);
});

test('a text that no application takes can be copied', async () => {
  // The error isn't named `AbortError`, which the sheet would take for a person changing their
  // mind and pass over without a toast or a field.
  jest.spyOn(Share, 'share').mockRejectedValueOnce(new Error());
  const app = await share({ text: 'Смотри' }, 'Другие приложения');
  expect(screen.getByLabelText('Текст для копирования')).toHaveDisplayValue('Смотри');
  expect(app.toasts).toEqual(['Можно скопировать текст ниже.']);
});

test('a drawing leaves as a file, even when it is no saved moment', async () => {
  await share({ message: { drawing: ['M 1 2'] } }, 'Другие приложения');
  const [address = '', options] = handOver.mock.lastCall ?? [];
  expect(options).toEqual({ mimeType: 'image/svg+xml', title: 'Рисунок' });
  expect(atob((await files.read(address)).base64)).toContain('<path d="M 1 2"');
  // The sheet's title is gone, so the sheet has closed after the file was handed over.
  expect(screen.queryByText('Поделиться')).toBeNull();
});

test('a file that is no medium of ours never leaves', async () => {
  // The file really exists, so a missing file can't be the reason why nothing is shared.
  const imageUri = `${files.documents}SQLite/private`;
  await files.write(imageUri, { text: 'secrets', mimeType: 'text/plain' });
  const app = await share({ message: { imageUri } }, 'Другие приложения');
  expect(handOver).not.toHaveBeenCalled();
  expect(app.toasts).toEqual(['Не удалось поделиться фото. Попробуй ещё раз.']);
});
