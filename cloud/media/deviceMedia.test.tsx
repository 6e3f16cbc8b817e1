import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import { chatFilePreviewUri, cloudMediaUri, keepSentMedia, openChatFile, setCloudMedia } from './deviceMedia';

const pass = 'brenta-file:remote/boris/pass.pdf';
const voice = 'brenta-file:remote/boris/voice.m4a';
const photo = 'brenta-file:remote/anna/photo.jpg';
const picked = `${files.documents}brenta-photos/photo.jpg`;

/** The addresses of the media, as a server at the host `at` tells them. */
const listed = (at: string) =>
  Object.fromEntries([pass, voice, photo].map((reference) => [reference, `https://${at}/${reference}`]));

test('what lies on the phone opens without a connection, also after a restart and under another address', async () => {
  jest.spyOn(fileSharing, 'isAvailable').mockResolvedValue(true);
  const open = jest.spyOn(fileSharing, 'open').mockResolvedValue();
  const download = jest
    .spyOn(files, 'download')
    .mockImplementation((_, to) => files.write(to, { text: 'a pass', mimeType: 'application/pdf' }));

  // With a connection, Анна opens the boarding pass, sees a voice message on the screen, and sends a photo.
  setCloudMedia('anna', listed('home'), [voice]);
  await openChatFile({ uri: pass, name: 'Билет.pdf' });
  await files.write(picked, { text: 'a photo', mimeType: 'image/jpeg' });
  await keepSentMedia('anna', photo, picked);

  // At the airport she has no connection.
  download.mockRejectedValue(new Error('There is no connection'));
  for (const at of ['home', 'moved']) {
    setCloudMedia(null);
    setCloudMedia('anna', listed(at), []);
    for (const own of [voice, photo]) {
      expect(cloudMediaUri(own)).toMatch(/^file:/);
      expect(await chatFilePreviewUri(own)).toMatch(/^file:/);
    }
    await openChatFile({ uri: pass, name: 'Билет.pdf' });
    expect(open).toHaveBeenLastCalledWith(expect.stringMatching(/^file:/), expect.anything());
  }
  // The voice message also plays when the server's list lacks it.
  setCloudMedia('anna', {});
  expect(await chatFilePreviewUri(voice)).toMatch(/^file:/);
});

test('a photo that was sent shows until the server says where it lies, also where there is no room for a copy', async () => {
  await files.write(picked, { text: 'a photo', mimeType: 'image/jpeg' });
  jest.spyOn(files, 'copy').mockRejectedValue(new Error('No space left'));
  const sent = 'brenta-file:remote/anna/new.jpg';
  setCloudMedia('anna', {});
  expect(cloudMediaUri(sent)).toBe('');
  await keepSentMedia('anna', sent, picked);
  expect(cloudMediaUri(sent)).toBe(picked);
});
