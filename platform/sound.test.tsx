import * as audio from 'expo-audio';
import { openSound } from './sound';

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
