import { acquireVoiceCapture } from '@/media/voice/voiceCapture';
import type { Lifecycle } from '@/platform/running/lifecycle';
import type { PlayerStatus } from '@/platform/sound/soundTypes';
import { createActivityMedia } from './activityMedia';

const settle = () => jest.advanceTimersByTimeAsync(0);
let unmounts: (() => void)[] = [];

function setUp() {
  const status = { playing: false, finished: false, duration: 0, currentTime: 0 } as PlayerStatus;
  const services = {
    recorder: {
      prepare: jest.fn(async () => {}),
      record: jest.fn(),
      stop: jest.fn(async () => ({ uri: 'take', mimeType: 'audio/mp4' })),
    },
    player: {
      status: () => status,
      watch: () => () => {},
      load: jest.fn(),
      unload: jest.fn(),
      play: jest.fn(),
      pause: jest.fn(),
      seekTo: jest.fn(async () => {}),
      setRate: jest.fn(),
    },
    picker: { allowCamera: jest.fn(async () => true), pick: jest.fn(async () => ({ uri: 'shot' })) },
    allowMicrophone: jest.fn(async () => ({ granted: true })),
    setAudioSession: jest.fn(async () => {}),
    keep: jest.fn(async (...what: unknown[]) => what.join(' ')),
    discard: jest.fn(async () => {}),
    watchLifecycle: jest.fn((_listener: (state: Lifecycle) => void) => () => {}),
  };
  const answers: string[] = [];
  const view = { busy: false, recording: false, error: '' };
  const engine = createActivityMedia<string>(services, {
    isActive: () => true,
    onAnswer: (_, value) => answers.push(value),
    onLateAnswer: (card, value) => answers.push(`late for ${card}: ${value}`),
    onChange: (next) => Object.assign(view, next),
  });
  const unmount = engine.mount();
  unmounts.push(unmount);
  const leave = () => services.watchLifecycle.mock.lastCall?.[0]('background');
  return { ...engine.operations, ...services, status, answers, view, leave, unmount };
}

beforeEach(() => jest.useFakeTimers());

// However a test ends, the microphone has to come free: otherwise this waits in vain.
afterEach(async () => {
  for (const unmount of unmounts) unmount();
  unmounts = [];
  (await acquireVoiceCapture())();
  jest.useRealTimers();
});

test.each([
  [349, [''], 'Запись слишком короткая. Попробуй ещё раз.'],
  [350, ['', 'take voice audio/mp4 0.35'], ''],
])('a recording of %d ms', async (length, answers, error) => {
  const media = setUp();
  await media.record('card');
  jest.advanceTimersByTime(length);
  const stopped = media.stop();
  expect(media.stop(false)).toBe(stopped);
  await stopped;
  expect(media.answers).toEqual(answers);
  expect(media.view).toEqual({ busy: false, recording: false, error });
  expect(media.setAudioSession).toHaveBeenLastCalledWith('playback');
});

test.each([
  [true, { recording: true, error: '' }],
  [false, { recording: false, error: expect.stringMatching(/^Разреши микрофон/) }],
])("the system's question takes the finger away, and the answer %s counts", async (granted, view) => {
  const media = setUp();
  let answer = (_: { granted: boolean; asked: boolean }) => {};
  media.allowMicrophone.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const started = media.record('card');
  await settle();
  await media.stop(false);
  answer({ granted, asked: true });
  await started;
  expect(media.view).toMatchObject(view);
});

test('leaving the application keeps what has been said, and the next recorder has waited for that', async () => {
  const [first, second] = [setUp(), setUp()];
  await first.record('card');
  second.record('card');
  await jest.advanceTimersByTimeAsync(5000);
  expect(second.recorder.prepare).not.toHaveBeenCalled();
  first.leave();
  await settle();
  expect(first.answers).toEqual(['', 'take voice audio/mp4 5']);
  expect(second.view.recording).toBe(true);
});

test('leaving the card keeps what has been said for that card', async () => {
  const media = setUp();
  await media.record('card');
  jest.advanceTimersByTime(5000);
  media.unmount();
  await settle();
  expect(media.answers).toEqual(['', 'late for card: take voice audio/mp4 5']);
  expect(media.discard).toHaveBeenCalledWith({ uri: 'take' });
});

test.each<[string, (media: ReturnType<typeof setUp>) => void, RegExp]>([
  ['refused', (media) => media.allowMicrophone.mockResolvedValue({ granted: false }), /^Разреши микрофон/],
  ['broken', (media) => media.recorder.prepare.mockRejectedValue(new Error()), /^Не удалось начать/],
  ['let go meanwhile', (media) => media.recorder.prepare.mockImplementation(() => media.stop()), /^$/],
  ['left meanwhile', (media) => media.recorder.prepare.mockImplementation(async () => media.leave()), /^$/],
])('a start that is %s records nothing and leaves the answer', async (_, disturb, error) => {
  const media = setUp();
  disturb(media);
  await media.record('card');
  expect(media.recorder.record).not.toHaveBeenCalled();
  expect(media.recorder.stop).toHaveBeenCalled();
  expect(media.answers).toEqual([]);
  expect(media.view).toEqual({ busy: false, recording: false, error: expect.stringMatching(error) });
});

test('a photo is kept, unless the camera is refused or it comes too late', async () => {
  const media = setUp();
  media.picker.allowCamera.mockResolvedValue(false);
  await media.pick('card', true);
  expect(media.view.error).toMatch(/^Разреши камеру/);

  const late = media.pick('card', false);
  media.cancelPending();
  await late;
  expect(media.discard).toHaveBeenCalledTimes(1);

  await media.pick('card', false);
  expect(media.answers).toEqual(['shot photo image/jpeg']);
  await media.reset();
  expect(media.discard).toHaveBeenCalledTimes(2);
});

test('a pause wins over a start that still waits, and a finished recording starts over', async () => {
  const media = setUp();
  const overtaken = media.play('take');
  media.pause();
  await overtaken;
  expect(media.player.play).not.toHaveBeenCalled();

  await media.play('take');
  media.status.finished = true;
  await media.play('take');
  expect(media.player.load).toHaveBeenCalledTimes(1);
  expect(media.player.seekTo).toHaveBeenCalledWith(0);
  expect(media.player.play).toHaveBeenCalledTimes(2);
});
