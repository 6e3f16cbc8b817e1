import { createWatchedState } from '@/domain/base/watchedState';
import { pauseVoicePlayback, registerVoicePlayback } from '@/media/voice/voicePlayback';
import { watchLifecycle } from '@/platform/lifecycle';
import type { SoundPlayer } from '@/platform/soundPlayer';
import type { PlayerStatus } from '@/platform/soundTypes';

export type VoicePlayerServices = {
  player: SoundPlayer;
  setAudioSession(mode: 'playback'): Promise<void>;
  chatFilePreviewUri(uri: string): Promise<string>;
};

/** As they are at the moment of a call. */
type Surroundings = { uri: string; seconds: number; active: boolean };

const UNAVAILABLE = 'Запись недоступна. Попробуй ещё раз.';

/** Until the player knows better, a voice is as long as it was recorded. */
export function voiceProgress(status: PlayerStatus, seconds: number) {
  const duration = [status.duration, seconds].find((length) => Number.isFinite(length) && length > 0) ?? 0;
  const position = Math.max(0, Math.min(duration, status.currentTime || 0));
  return { duration, position, fraction: duration > 0 ? position / duration : 0 };
}

/** The controls of one voice message. Nothing is loaded until it is played. */
export function createVoicePlayer(services: VoicePlayerServices, around: () => Surroundings) {
  const { player } = services;
  const view = createWatchedState({ rate: 1, busy: false, error: '' });
  /** Raised by every start and every stop: a load of an earlier one ends after its next wait. */
  let generation = 0;
  let loaded = false;

  const progress = () => voiceProgress(player.status(), around().seconds);

  function stop(): void {
    generation += 1;
    quietly(player.pause);
    view.change({ busy: false });
  }

  function drop(error = ''): void {
    stop();
    loaded = false;
    quietly(player.unload);
    view.change({ error });
  }

  async function start(counts: () => boolean): Promise<void> {
    await services.setAudioSession('playback');
    if (!counts()) return;
    if (!loaded) {
      const source = await services.chatFilePreviewUri(around().uri);
      if (!counts()) return;
      if (!source) throw new Error('The recording is gone');
      player.load(source);
      loaded = true;
    }
    const { duration, position } = progress();
    if (player.status().finished || (duration > 0 && duration - position <= 0.1)) {
      await player.seekTo(0);
      if (!counts()) return;
    }
    player.setRate(view.get().rate);
    player.play();
  }

  return {
    view,
    stop,

    /** For as long as it shows one address. Gives the way to end that. */
    show(): () => void {
      const ends = [
        registerVoicePlayback(stop),
        watchLifecycle((state) => state !== 'active' && stop()),
        player.watch(({ failed }) => failed && drop(UNAVAILABLE)),
      ];
      return () => {
        for (const end of ends) end();
        drop();
      };
    },

    async toggle(): Promise<void> {
      if (!around().active) return;
      if (player.status().playing || view.get().busy) return stop();
      pauseVoicePlayback(stop);
      const own = ++generation;
      view.change({ busy: true, error: '' });
      try {
        await start(() => own === generation && around().active);
        if (own === generation) view.change({ busy: false });
      } catch {
        if (own === generation) drop(UNAVAILABLE);
      }
    },

    async seek(seconds: number): Promise<void> {
      if (!around().active || !loaded || !Number.isFinite(seconds)) return;
      view.change({ error: '' });
      try {
        await player.seekTo(Math.max(0, Math.min(progress().duration, seconds)));
      } catch {
        if (loaded && around().active) view.change({ error: 'Не удалось перемотать запись.' });
      }
    },

    nextRate(): void {
      const before = view.get().rate;
      const rate = before === 2 ? 1 : before + 0.5;
      view.change({ rate });
      quietly(() => player.setRate(rate));
    },
  };
}

function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // The system has taken its player away, and the next start will tell.
  }
}
