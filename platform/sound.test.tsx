import * as audio from 'expo-audio';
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

test('music from elsewhere is silent for as long as the microphone listens', async () => {
  const played = jest.spyOn(audio.AudioModule.AudioPlayer.prototype, 'play');
  const android = { outputFormat: 'mpeg4', audioEncoder: 'aac' } as const;
  const options = { extension: '.m4a', sampleRate: 32000, numberOfChannels: 1, bitRate: 48000, android };
  const microphone = await openMicrophone(options);
  microphone.record();
  const player = played.mock.contexts.at(-1) as audio.AudioPlayer;
  expect(player).toMatchObject({ playing: true, loop: true, volume: 0 });
  await microphone.stop();
  expect(player.playing).toBe(false);
});
