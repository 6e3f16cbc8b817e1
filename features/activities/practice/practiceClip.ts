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

/** Nearer to its end than this, in seconds, a clip begins anew. */
const ALMOST_OVER = 0.1;

/** The narration of one step: what the person wants of it, and what has to be done for that. */
export function createPracticeClip({ player, source, autoPlay, onStarted }: Options) {
  const view = createWatchedState({
    /** The person wants to hear it, whether it sounds yet or not. */
    wanted: autoPlay,
    /** A start is being set up. */
    busy: false,
    failed: false,
    started: false,
  });
  /** The number of the newest start. One that finds another number after a wait has been overtaken. */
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
    /** For as long as the step shows: until the returned function is called. */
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
