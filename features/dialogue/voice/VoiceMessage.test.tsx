import { act, fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { VoiceMessage } from './VoiceMessage';

const voice = (uri: string) => ({ uri, seconds: 4, mimeType: 'audio/mp4' });
const buttons = (name: string) => screen.queryAllByRole('button', { name });
function tap(name: string) {
  const [first] = buttons(name);
  if (!first) throw new Error(`There is no button ${name}`);
  fireEvent.press(first);
}
const press = async (name: string) => {
  tap(name);
  await act(async () => {});
};
const progress = () => screen.getByRole('slider');
const step = (actionName: string) =>
  act(async () => fireEvent(progress(), 'accessibilityAction', { nativeEvent: { actionName } }));
const PLAY = 'Воспроизвести голосовое';
const PAUSE = 'Пауза голосового';

test('one voice sounds at a time', async () => {
  await mountScreen(
    <>
      <VoiceMessage voice={voice('file:///a.m4a')} />
      <VoiceMessage voice={voice('file:///b.m4a')} />
    </>,
  );
  await press(PLAY);
  const second = buttons(PLAY)[0];
  await press(PLAY);
  expect(buttons(PAUSE)).toHaveLength(1);
  expect(second).toHaveAccessibleName(PAUSE);
});

test('it can be moved once it has played, and begins anew from its end', async () => {
  await mountScreen(<VoiceMessage voice={voice('file:///a.m4a')} />);
  await step('increment');
  expect(progress()).toHaveAccessibilityValue({ text: '0:00 из 0:04' });
  await press(PLAY);
  await press(PAUSE);
  await step('increment');
  expect(progress()).toHaveAccessibilityValue({ text: '0:10 из 0:10' });
  await press(PLAY);
  expect(progress()).toHaveAccessibilityValue({ text: '0:00 из 0:10' });
  for (const rate of ['1', '1,5', '2', '1']) await press(`Скорость голосового ${rate}×`);
});

test('a second press takes the load back', async () => {
  await mountScreen(<VoiceMessage voice={voice('file:///a.m4a')} />);
  tap(PLAY);
  await press('Загружается голосовое');
  expect(buttons(PLAY)).toHaveLength(1);
});

test('a voice that is missing says so', async () => {
  await mountScreen(<VoiceMessage voice={voice('brenta-file:remote/gone.m4a')} />);
  await press(PLAY);
  expect(screen.getByLabelText('Запись недоступна. Попробуй ещё раз.')).toBeOnTheScreen();
  expect(buttons(PLAY)).toHaveLength(1);
});
