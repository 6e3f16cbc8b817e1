/*
 * Drives the player's row through its buttons and its slider, inside a `VoicePlayerProvider`, and
 * reads the outcome from roles, labels and accessibility values. Rows without a message are told
 * apart by their address, and the case with a message shows that its id keeps the sound going when
 * the row or the address changes.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { VoicePlayerProvider } from '@/media/voice/VoicePlayerProvider';
import { chatMessage } from '@/store/testing/pairState';
import { VoiceMessage } from './VoiceMessage';

const mountVoices = (...uris: string[]) =>
  mountScreen(
    <VoicePlayerProvider active>
      {uris.map((uri) => (
        <VoiceMessage key={uri} voice={voice(uri)} />
      ))}
    </VoicePlayerProvider>,
  );
/**
 * The 4 seconds stated here count only until the sound is loaded: the tests expect a length of
 * 0:04 before the first play and 0:10 after it.
 */
const voice = (uri: string) => ({ uri, seconds: 4, mimeType: 'audio/mp4' });
const buttons = (name: string) => screen.queryAllByRole('button', { name });
function tap(name: string) {
  const [first] = buttons(name);
  if (!first) throw new Error(`There is no button ${name}`);
  fireEvent.press(first);
}
/**
 * The empty `act` lets pending promises settle, such as the load that a press on play starts.
 */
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
  await mountVoices('file:///a.m4a', 'file:///b.m4a');
  await press(PLAY);
  // The first row's button is called a pause by now, so the first match is the second row's
  // button. The element is kept because its label changes with the next press.
  const second = buttons(PLAY)[0];
  await press(PLAY);
  expect(buttons(PAUSE)).toHaveLength(1);
  expect(second).toHaveAccessibleName(PAUSE);
});

test('it can be moved once it has played, and begins anew from its end', async () => {
  await mountVoices('file:///a.m4a');
  // Nothing has been loaded yet, so this step must leave the place at 0:00.
  await step('increment');
  expect(progress()).toHaveAccessibilityValue({ text: '0:00 из 0:04' });
  await press(PLAY);
  await press(PAUSE);
  await step('increment');
  expect(progress()).toHaveAccessibilityValue({ text: '0:10 из 0:10' });
  await press(PLAY);
  expect(progress()).toHaveAccessibilityValue({ text: '0:00 из 0:10' });
  // Each label names the speed before the press, and `tap` throws if it is absent. So the last 1×
  // proves that the speeds go round.
  for (const rate of ['1', '1,5', '2', '1']) await press(`Скорость голосового ${rate}×`);
});

test('a second press takes the load back', async () => {
  await mountVoices('file:///a.m4a');
  // `tap` doesn't wait, which leaves the load under way for the second press.
  tap(PLAY);
  await press('Загружается голосовое');
  expect(buttons(PLAY)).toHaveLength(1);
});

test('a voice that is missing says so', async () => {
  await mountVoices('brenta-file:remote/gone.m4a');
  await press(PLAY);
  expect(screen.getByLabelText('Запись недоступна. Попробуй ещё раз.')).toBeOnTheScreen();
  expect(buttons(PLAY)).toHaveLength(1);
});

test('a voice is heard on without its row, and with the address of its upload, until it is deleted', async () => {
  type Rows = { of: string; ids: string[]; uri?: string; shown?: boolean };
  const list = ({ of, ids, uri = 'file:///a.m4a', shown = true }: Rows) => (
    <VoicePlayerProvider active messages={{ of, held: ids.map((id) => ({ id })) }}>
      {shown && <VoiceMessage voice={voice(uri)} message={chatMessage({ id: 'm1' })} />}
    </VoicePlayerProvider>
  );
  await mountScreen(list({ of: 'old', ids: ['m0', 'm1'] }));
  await press(PLAY);
  await step('increment');
  await press(PAUSE);
  await press(PLAY);

  // The row disappears, another list without `m1` takes over, that list shrinks, and the row
  // returns with a new address under the same id. None of this may stop the voice. Only the later
  // `rerender` does, where the list `old` itself no longer holds `m1`.
  for (const rows of [
    { of: 'old', ids: ['m0', 'm1'], shown: false },
    { of: 'newest', ids: ['m8', 'm9'], shown: false },
    { of: 'newest', ids: ['m9'], shown: false },
    { of: 'old', ids: ['m1'], uri: 'brenta-file:remote/a.m4a' },
  ]) {
    screen.rerender(list(rows));
    await act(async () => {});
  }
  expect(buttons(PAUSE)).toHaveLength(1);
  screen.rerender(list({ of: 'old', ids: [] }));
  expect(buttons(PAUSE)).toHaveLength(0);
});

test('who turns to another voice in the middle goes on from there later', async () => {
  await mountVoices('file:///a.m4a', 'file:///b.m4a');
  const place = () => screen.getAllByRole('slider')[0];
  await press(PLAY);
  // No layout event is fired here, so the slider's width keeps its initial 1, and 0.6 / 1 × 10
  // seconds gives 0:06.
  fireEvent(place() as never, 'press', { stopPropagation() {}, nativeEvent: { locationX: 0.6 } });
  await act(async () => {});
  // The pattern fits the play button in each of its states but not the one for the speed, whose
  // label ends with the rate. The second match therefore belongs to the other voice.
  const [, other] = screen.getAllByRole('button', { name: /голосовое|голосового$/ });
  fireEvent.press(other as never);
  await act(async () => {});
  expect(place()).toHaveAccessibilityValue({ text: '0:06 из 0:10' });
  await press(PLAY);
  expect(place()).toHaveAccessibilityValue({ text: '0:06 из 0:10' });
});
