import { chatMessage } from '@/store/testing/pairState';
import { recentDialogueMedia } from './recentDialogueMedia';

const reference = (name: string) => `brenta-file:remote/${name}`;

test('the media of the newest twenty messages, newest first, each once', () => {
  const older = Array.from({ length: 30 }, (_, index) => chatMessage({ imageUri: reference(`${index}`) }));
  const messages = [
    ...older,
    chatMessage({ file: { uri: reference('scan'), name: '', mimeType: 'image/png' } }),
    chatMessage({ file: { uri: reference('text'), name: '', mimeType: 'text/plain' } }),
    chatMessage({
      imageUri: 'file:///app/a.jpg',
      voice: { uri: reference('voice'), seconds: 1, mimeType: '' },
    }),
    chatMessage({ imageUri: reference('29') }),
  ];
  const found = recentDialogueMedia(messages);
  expect(found.slice(0, 4)).toEqual(['29', 'voice', 'scan', '28'].map(reference));
  expect(found).toHaveLength(18);
});
