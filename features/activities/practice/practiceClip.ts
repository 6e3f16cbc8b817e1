import { createWatchedState } from '@/domain/base/watchedState';
import { pauseVoicePlayback, registerVoicePlayback } from '@/media/voice/voicePlayback';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { setAudioSession } from '@/platform/sound/sound';
import type { SoundPlayer } from '@/platform/sound/soundPlayer';
import type { PlayerStatus, SoundSource } from '@/platform/sound/soundTypes';

type Options = {
  player: Pick<SoundPlayer, 'status' | 'watch' | 'load' | 'play' | 'pause' | 'seekTo'>;
  source: SoundSource | undefined;
  autoPlay: boolean;
  onStarted: () => void;
};

/** In seconds. A recording that was paused this close to its end, or closer, begins anew when it is played again. */
const ALMOST_OVER = 0.1;

/** Plays and stops the narration of one step. `view` has what its button shows. */
export function createPracticeClip({ player, source, autoPlay, onStarted }: Options) {
  const view = createWatchedState({
    /** Whether the person wants to hear the recording, even if it isn't playing yet. */
    wanted: autoPlay,
    /** Whether the recording is about to play, and may still have to load. */
    busy: false,
    failed: false,
    started: false,
  });
  /** Grows with every start and stop. A start that finds another number after an `await` is out of date, and ends. */
  let turn = 0;
  let awaitsLoading = false;

  function start(): void {
    view.change({ wanted: true, busy: true, failed: false, started: true });
    onStarted();
    if (player.status().failed) load();
    awaitsLoading = true;
    follow(player.status());
  }

  async function play(): Promise<void> {
    const own = ++turn;
    try {
      pauseVoicePlayback(stop);
      await setAudioSession('playback');
      if (own !== turn) return;
      const { finished, currentTime, duration } = player.status();
      if (finished || (duration > 0 && duration - currentTime <= ALMOST_OVER)) await player.seekTo(0);
      if (own !== turn) return;
      player.play();
      view.change({ busy: false });
    } catch {
      if (own === turn) fail();
    }
  }

  function stop(): void {
    turn++;
    awaitsLoading = false;
    view.change({ wanted: false, busy: false, started: true });
    try {
      player.pause();
    } catch {
      // A player that can't even pause makes no sound either.
    }
  }

  function fail(): void {
    if (view.get().failed) return;
    view.change({ failed: true });
    stop();
  }

  function load(): void {
    try {
      if (source !== undefined) player.load(source);
    } catch {
      fail();
    }
  }

  function follow({ loaded, failed }: PlayerStatus): void {
    if (failed || source === undefined) fail();
    else if (loaded && awaitsLoading) {
      awaitsLoading = false;
      void play();
    }
  }

  return {
    view,
    toggle(): void {
      const { wanted, busy } = view.get();
      if (busy || (wanted && !player.status().finished)) stop();
      else start();
    },
    /** Call this when the step is shown, and the returned function when it is left. */
    open(): () => void {
      const endings = [
        player.watch(follow),
        registerVoicePlayback(stop),
        watchLifecycle((state) => state !== 'active' && stop()),
        stop,
      ];
      load();
      if (autoPlay) start();
      return () => {
        for (const end of endings) end();
      };
    },
  };
}
