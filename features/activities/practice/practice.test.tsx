import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { act, fireEvent, screen } from '@testing-library/react-native';
import manifest from '@/assets/practices/calm-after-conflict/manifest.json';
import { mountScreen } from '@/host/testing/mountScreen';
import { pauseVoicePlayback } from '@/media/voice/voicePlayback';
import type { PlayerStatus } from '@/platform/sound/soundTypes';
import { calmPractice } from '@/store/rewards/calmPractice';
import { GuidedPracticeScreen } from './GuidedPracticeScreen';
import { createPracticeClip } from './practiceClip';

const press = (name: string | RegExp, role = 'button') =>
  act(async () => fireEvent.press(screen.getByRole(role, { name })));

test('the clips say what the narration says now', () => {
  const sha256 = (content: string | Buffer) => createHash('sha256').update(content).digest('hex');
  const recorded = calmPractice.steps.map(({ id, audio }) => {
    const clip = readFileSync(`assets/practices/${calmPractice.id}/${id}.mp3`);
    return [
      id,
      { bytes: clip.length, scriptSha256: sha256(JSON.stringify(audio)), audioSha256: sha256(clip) },
    ];
  });
  expect(manifest).toMatchObject(Object.fromEntries(recorded));
});

test('the practice goes on by itself once it is heard, and tells nothing but that it is done', async () => {
  const app = await mountScreen(<GuidedPracticeScreen onClose={() => {}} />, { reducedMotion: true });
  await press(/^Слушать/);
  await press('Дальше');
  await screen.findByLabelText('Практика, этап 2');
  expect(screen.getByRole('button', { name: /^Пауза/ })).toBeOnTheScreen();
  act(() => pauseVoicePlayback());
  expect(screen.getByRole('button', { name: /^Слушать/ })).toBeOnTheScreen();

  for (const step of [3, 4, 5, 6]) {
    await press('Дальше');
    await screen.findByLabelText(`Практика, этап ${step}`);
  }
  await press('Злость', 'checkbox');
  await press('Трудно назвать', 'checkbox');
  expect(screen.getByLabelText('Назови чувство')).toHaveDisplayValue('Злость, Мне сейчас тяжело');
  await press('Подтвердить чувство и продолжить');

  expect(screen.getByRole('button', { name: 'Закончить' })).toBeDisabled();
  expect(screen.queryByText('Перейти в диалог')).toBeNull();
  await press('Немного спокойнее', 'radio');
  await press('Закончить');
  await press('Закончить');
  expect(app.actions).toEqual([{ type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict' }]);
});

describe('a clip', () => {
  function openClip() {
    const empty = {
      loaded: false,
      playing: false,
      currentTime: 0,
      duration: 0,
      finished: false,
      failed: false,
    };
    let status = empty;
    let tell = (_: PlayerStatus) => {};
    const report = (change: Partial<PlayerStatus>) => {
      status = { ...status, ...change };
      tell(status);
    };
    const player = {
      status: () => status,
      watch(listener: typeof tell) {
        tell = listener;
        return () => {};
      },
      load: () => report(empty),
      play: jest.fn(),
      pause() {},
      seekTo: async () => {},
    };
    const clip = createPracticeClip({ player, source: 1, autoPlay: true, onStarted() {} });
    return { clip, report, play: player.play, close: clip.open() };
  }
  const settled = () => new Promise((resolve) => setTimeout(resolve));

  test('that was left while it was starting stays silent', async () => {
    const { report, play, close } = openClip();
    report({ loaded: true });
    close();
    await settled();
    expect(play).not.toHaveBeenCalled();
  });

  test('that has failed is loaded again by the next press', async () => {
    const { clip, report, play, close } = openClip();
    report({ failed: true });
    expect(clip.view.get()).toMatchObject({ failed: true, wanted: false, busy: false });
    clip.toggle();
    report({ loaded: true });
    await settled();
    expect([play.mock.calls.length, clip.view.get().failed]).toEqual([1, false]);
    close();
  });
});
