import { File } from 'expo-file-system';
import { shareAsync } from 'expo-sharing';
import { intentLauncher } from '@/platform/testing/phone/services';
import { fileSharing } from './fileSharing';
import { files } from './files';

jest.mock('expo-sharing', () => ({ shareAsync: jest.fn(async () => {}) }));

const address = `${files.documents}brenta-files/17-x1.pdf`;
const ticket = { title: 'Билеты', name: 'Билеты.pdf', mimeType: 'application/pdf' };

test('a file is opened under its own name, and passed on where nothing shows its kind', async () => {
  await files.write(address, { text: 'a ticket', mimeType: ticket.mimeType });
  await fileSharing.open(address, ticket);
  expect(intentLauncher.startActivityAsync).toHaveBeenCalledWith(
    'android.intent.action.VIEW',
    expect.objectContaining({ type: 'application/pdf', flags: 1 }),
  );
  const copy = `${files.cache}handed-over/${encodeURIComponent('Билеты.pdf')}`;
  expect(new File(copy).textSync()).toBe('a ticket');

  intentLauncher.startActivityAsync.mockRejectedValueOnce(new Error('No Activity found to handle Intent'));
  await fileSharing.open(address, ticket);
  expect(shareAsync).toHaveBeenCalledWith(copy, expect.objectContaining({ dialogTitle: 'Билеты' }));
});

test('a name from another phone leads nowhere else', async () => {
  await files.write(address, { text: 'a ticket', mimeType: ticket.mimeType });
  await fileSharing.share(address, { ...ticket, name: '../../databases/\ud83dkerno.db' });
  const [shared = ''] = jest.mocked(shareAsync).mock.lastCall ?? [];
  expect(decodeURIComponent(shared)).toBe(`${files.cache}handed-over/__.._databases__kerno.db`);
});

test('a full phone hands over what lies on it', async () => {
  await files.write(address, { text: 'a ticket', mimeType: ticket.mimeType });
  jest.spyOn(files, 'copy').mockRejectedValueOnce(new Error('No space left on device'));
  await fileSharing.share(address, ticket);
  expect(shareAsync).toHaveBeenLastCalledWith(address, expect.anything());
});
