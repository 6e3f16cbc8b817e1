import * as audio from 'expo-audio';
import { files } from '@/platform/files/files';
import { recordings } from '@/platform/testing/phone/audio';
import { openMicrophone, openSound } from './sound';

test('a sound that was paused stays so, though the system plays it on at the return from the background', () => {
  const made = jest.spyOn(audio.AudioModule.AudioPlayer.prototype, 'play');
  const report = jest.fn();
  const sound = openSound('file:///voice.m4a', { interval: 200, report });
  sound.play();
  const player = made.mock.contexts[0] as audio.AudioPlayer;
  expect(player.playing).toBe(true);

  sound.pause();
  player.play();
  expect(player.playing).toBe(false);
  expect(report).toHaveBeenLastCalledWith(expect.objectContaining({ playing: false }));
});

const options = {
  extension: '.m4a',
  sampleRate: 32000,
  numberOfChannels: 1,
  bitRate: 48000,
  android: { outputFormat: 'mpeg4', audioEncoder: 'aac' },
} as const;

test('music from elsewhere is silent for as long as the microphone listens', async () => {
  const played = jest.spyOn(audio.AudioModule.AudioPlayer.prototype, 'play');
  const microphone = await openMicrophone(options, jest.fn());
  microphone.record();
  const player = played.mock.contexts.at(-1) as audio.AudioPlayer;
  expect(player).toMatchObject({ playing: true, loop: true, volume: 0 });
  await microphone.stop();
  expect(player.playing).toBe(false);
});

test('what the system could not finish is no recording, and leaves no file', async () => {
  const onLost = jest.fn();
  const microphone = await openMicrophone(options, onLost);
  microphone.record();
  recordings.fail = true;
  expect(await microphone.stop()).toBeNull();
  recordings.fail = false;
  expect(await files.exists(`${files.cache}recording.m4a`)).toBe(false);
  expect(onLost).not.toHaveBeenCalled();
});
