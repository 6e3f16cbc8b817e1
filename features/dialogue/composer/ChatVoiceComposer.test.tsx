/*
 * Tests the voice composer as a person uses it: by touches on the microphone, the passing of time,
 * and sheets that cover it. `open` mounts it and hands back what it reported, `finger` calls the
 * microphone's touch handlers, and `pass` moves the fake clock. Recording and storing both depend
 * on that clock, so a test has to let time pass after a release before it looks for a sent voice
 * or a preview. The cases check which endings send the voice, which keep it as a preview and which
 * drop it.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { View } from 'react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { acquireVoiceCapture } from '@/media/voice/voiceCapture';
import { audioModule } from '@/platform/testing/phone/audio';
import { askPerson } from '@/platform/testing/phone/system';
import { ChatVoiceComposer } from './ChatVoiceComposer';

// Storing a recording takes 100 ms here, as it takes a moment on a phone.
jest.mock('@/media/voice/voiceFiles', () => ({
  // `setTimeout` hands its third argument to `resolve`, so the promise yields the same voice with
  // a new `uri`. The timer is a fake one, so nothing is stored until a test passes 100 ms.
  keepChatVoice: (voice: object) =>
    new Promise((resolve) => setTimeout(resolve, 100, { ...voice, uri: 'file:///kept.m4a' })),
  discardVoiceCache: async () => {},
  removeVoice: async () => {},
}));

/**
 * The asynchronous form also lets promises settle between timers, which the chain from permission
 * to recording to storing needs.
 */
const pass = (milliseconds: number) => act(() => jest.advanceTimersByTimeAsync(milliseconds));
const microphone = () => screen.getByHintText(/^Удерживай для записи/);

/**
 * Calls the responder handler directly, so `Grant`, `Move`, `Release` and `Terminate` stand for a
 * finger going down, sliding, lifting and being taken over. The length of `touches` tells how many
 * fingers are down.
 */
async function finger(event: string, pageX = 0, pageY = 0, fingers = 1) {
  const nativeEvent = { pageX, pageY, touches: Array(fingers).fill({}) };
  await act(async () => microphone().props[`onResponder${event}`]({ nativeEvent }));
}

/** At the next press the system asks for the microphone. The returned function gives the person's answer. */
function willAsk(granted: boolean): () => void {
  let answer = () => {};
  // A promise runs its function at once, so `answer` is already the real `resolve` when it is
  // returned.
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Both replies are for one call only. Later presses get the phone's usual permission again.
  audioModule.getRecordingPermissionsAsync.mockResolvedValueOnce({ granted: false });
  audioModule.requestRecordingPermissionsAsync.mockImplementationOnce(() => askPerson(granted, answered));
  return answer;
}

/**
 * `engaged` collects each report in order, so a test can also notice a repeated or missing one.
 * `cover` and `uncover` render the same composer with `active` off and on.
 */
async function open() {
  const onSend = jest.fn();
  const engaged: boolean[] = [];
  const composer = (active: boolean) => (
    <ChatVoiceComposer
      active={active}
      hasText={false}
      onTextSend={() => {}}
      onSend={onSend}
      onEngagedChange={(now) => engaged.push(now)}
    />
  );
  await mountScreen(composer(true));
  const show = (active: boolean) => () => screen.rerender(composer(active));
  return { onSend, engaged, cover: show(false), uncover: show(true) };
}

beforeEach(() => jest.useFakeTimers());
afterEach(async () => {
  // After every test the microphone has to be free again, or this would never end.
  (await acquireVoiceCapture())();
  jest.useRealTimers();
});

test.each(['stays', 'is covered', 'goes'])(
  'a voice is sent though the composer %s as the finger lifts',
  async (fate) => {
    // The hold of 1250 ms reads as 0:01 on the screen but is sent as 1.25 seconds. The composer is
    // covered or removed after the release, within the 100 ms that storing takes, and the voice
    // must still be sent exactly once.
    const { onSend, engaged, cover } = await open();
    await finger('Grant');
    await pass(1250);
    expect(screen.getByText('0:01')).toBeOnTheScreen();
    await finger('Release');
    if (fate === 'is covered') cover();
    if (fate === 'goes') screen.rerender(<View />);
    await pass(100);
    expect(onSend.mock.calls).toEqual([[{ uri: 'file:///kept.m4a', mimeType: 'audio/mp4', seconds: 1.25 }]]);
    expect(engaged).toEqual([true, false]);
  },
);

test('a sheet over a recording leaves what was said as a preview', async () => {
  const { onSend, cover, uncover } = await open();
  await finger('Grant');
  // After sliding up by 64, lifting the finger no longer ends the recording. It goes on for
  // another second, until the sheet covers it.
  await finger('Move', 0, -64);
  await finger('Release');
  await pass(1000);
  cover();
  await pass(100);
  // Another sheet covers the preview, which stays.
  uncover();
  cover();
  uncover();
  expect(onSend).not.toHaveBeenCalled();
  fireEvent.press(screen.getByRole('button', { name: 'Отправить голосовое' }));
  expect(onSend).toHaveBeenCalledTimes(1);
});

test('a microphone that is taken away leaves what was said as a preview, also after a restart', async () => {
  const recorded = jest.spyOn(audioModule.AudioRecorder.prototype, 'record');
  const { onSend } = await open();
  await finger('Grant');
  await pass(1000);
  // The first context of the spied `record` is the recorder in use, and `lose` takes the
  // microphone away from it.
  act(() => recorded.mock.contexts[0]?.lose());
  await pass(100);
  await finger('Release');
  // Removing the composer and mounting a new one shows that the preview isn't kept in the
  // component's own state.
  screen.rerender(<View />);
  await pass(100);
  screen.rerender(
    <ChatVoiceComposer
      active
      hasText={false}
      onTextSend={jest.fn()}
      onSend={onSend}
      onEngagedChange={jest.fn()}
    />,
  );
  await pass(0);
  expect(onSend).not.toHaveBeenCalled();
  fireEvent.press(screen.getByRole('button', { name: 'Отправить голосовое' }));
  expect(onSend).toHaveBeenCalledWith(expect.objectContaining({ seconds: 1 }));
});

test.each([false, true])(
  'what is being said outlives the composer, covered before: %s',
  async (isCovered) => {
    const { cover, uncover } = await open();
    await finger('Grant');
    await pass(1000);
    // A composer that was covered first has already stopped recording when it is removed;
    // otherwise the removal itself has to save what was said.
    if (isCovered) cover();
    screen.rerender(<View />);
    await pass(100);
    uncover();
    await pass(0);
    expect(screen.getByRole('button', { name: 'Отправить голосовое' })).toBeOnTheScreen();
  },
);

test.each<[string, () => unknown]>([
  ['a slide to the left', () => finger('Move', -72)],
  ['a second finger', () => finger('Move', 0, 0, 2)],
  ['the system', () => finger('Terminate')],
])('%s drops the recording', async (_, drop) => {
  const { onSend, engaged } = await open();
  await finger('Grant');
  await pass(1000);
  await drop();
  // The finger still lifts after the recording was dropped, and this must not send anything.
  await finger('Release');
  await pass(100);
  expect([onSend.mock.calls, engaged]).toEqual([[], [true, false]]);
});

test('a hold that is too short, and a refused microphone, say what to do', async () => {
  await open();
  await finger('Grant');
  await pass(300);
  await finger('Release');
  expect(screen.getByText('Удерживай микрофон, чтобы записать сообщение.')).toBeOnTheScreen();

  // The refusal is given before the press, so the system's question is answered as soon as it is
  // asked.
  willAsk(false)();
  await finger('Grant');
  await pass(0);
  expect(screen.getByText('Разреши микрофон в настройках, чтобы записать голосовое.')).toBeOnTheScreen();
  // The text disappears, since the person may write a message instead.
  await pass(7000);
  expect(screen.queryByRole('alert')).toBeNull();
});

test("the system's question takes the finger away, and the answer is explained all the same", async () => {
  const { onSend } = await open();
  // Even a granted permission needs an explanation: the finger was taken away during the question,
  // so the person has to hold again.
  for (const [granted, explained] of [
    [false, 'Разреши микрофон в настройках, чтобы записать голосовое.'],
    [true, 'Удерживай микрофон, чтобы записать сообщение.'],
  ] as const) {
    const answer = willAsk(granted);
    await finger('Grant');
    await finger('Terminate');
    await act(async () => answer());
    await pass(0);
    expect(screen.getByText(explained)).toBeOnTheScreen();
    await pass(2000);
  }
  await finger('Grant');
  await pass(1000);
  await finger('Release');
  await pass(100);
  expect(onSend).toHaveBeenCalledTimes(1);
});

test('a recording without holding waits for its turn, and ends in a preview', async () => {
  const { onSend } = await open();
  const activate = () => act(async () => microphone().props.onAccessibilityTap());
  // The test holds the microphone itself, so the composer stays in preparation until `release` is
  // called. The second tap then ends the recording.
  const release = await acquireVoiceCapture();
  await activate();
  expect(screen.getByText('Подготовка…')).toBeOnTheScreen();
  release();
  await pass(1000);
  await activate();
  await pass(100);
  expect(onSend).not.toHaveBeenCalled();
  fireEvent.press(screen.getByRole('button', { name: 'Отправить голосовое' }));
  expect(onSend).toHaveBeenCalledTimes(1);
});
