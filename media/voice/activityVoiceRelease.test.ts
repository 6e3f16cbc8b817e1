import { activityVoiceRelease } from './activityVoiceRelease';

test.each([
  [{ elapsed: 259, dx: 10 }, 'keep-recording'],
  [{ elapsed: 260 }, 'preview'],
  [{ dx: -62, dy: 10 }, 'discard'],
  [{ dx: -62, dy: 70 }, 'keep-recording'],
  [{ dx: 62 }, 'preview'],
  [{ wasRecording: true }, 'preview'],
  [{ wasRecording: true, dx: -80 }, 'discard'],
  [{ elapsed: 900, interrupted: true }, 'discard'],
])('letting go with %j means %s', (release, meaning) => {
  expect(activityVoiceRelease({ wasRecording: false, elapsed: 50, dx: 0, dy: 0, ...release })).toBe(meaning);
});
