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

test('an option is worded for the person who chose it, and typed words stay as they are', async () => {
  const card = { id: 'day', prompt: 'Как день?', options: ['Готов(а)'] };
  await mountScreen(
    <>
      <ActivityAnswer value="Готов(а)" card={card} />
      <ActivityAnswer value="Ещё не готов(а)" card={card} />
    </>,
  );
  expect(screen.getByText(/^Готова?$/)).toBeOnTheScreen();
  expect(screen.getByText('Ещё не готов(а)')).toBeOnTheScreen();
});

test('a voice plays until another one starts', async () => {
  await mountScreen(<ActivityAnswer value={voice} circular={false} />);
  await act(async () => fireEvent.press(screen.getByLabelText('Прослушать ответ · 5 с')));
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
