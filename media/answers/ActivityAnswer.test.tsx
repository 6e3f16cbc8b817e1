import { act, fireEvent, screen } from '@testing-library/react-native';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import { mountScreen } from '@/host/testing/mountScreen';
import { pauseVoicePlayback } from '@/media/voice/voicePlayback';
import { ActivityAnswer } from './ActivityAnswer';

const voice = encodeMediaAnswer({
  kind: 'voice',
  uri: 'file:///voice.m4a',
  mimeType: 'audio/mp4',
  seconds: 4.2,
});

test('a voice plays until another one starts', async () => {
  await mountScreen(<ActivityAnswer value={voice} circular={false} />);
  fireEvent.press(screen.getByLabelText('Прослушать ответ · 5 с'));
  expect(screen.getByLabelText('Пауза')).toBeOnTheScreen();
  act(() => pauseVoicePlayback());
  expect(screen.queryByLabelText('Пауза')).toBeNull();
});

test('on a card that is not the shown one it cannot be played', async () => {
  await mountScreen(<ActivityAnswer value={voice} active={false} />);
  expect(screen.getByLabelText('Прослушать')).toBeDisabled();
});

test('a photo that is not there leaves its caption', async () => {
  const photo = encodeMediaAnswer({
    kind: 'photo',
    uri: 'file:///gone.jpg',
    mimeType: 'image/jpeg',
    caption: 'Море',
  });
  await mountScreen(<ActivityAnswer value={photo} />);
  fireEvent(screen.getByLabelText('Фотоответ'), 'error');
  expect(screen.getByText('Файл недоступен на этом устройстве.')).toBeOnTheScreen();
  expect(screen.getByText('Море')).toBeOnTheScreen();
});
