import { pauseVoicePlayback } from '@/media/voice/voicePlayback';
import type { SoundPlayer } from '@/platform/sound/soundPlayer';

type Services = {
  player: SoundPlayer;
  toPlayback(): Promise<void>;
  /** Whether the owner is mounted and active, with the application in front. */
  mayPlay(): boolean;
  onFailure(): void;
};

/** Lets a person hear the answer that they have just recorded. */
export function createAnswerPlayback({ player, toPlayback, mayPlay, onFailure }: Services) {
  /** Rises with every play and pause, so that a play that is still being prepared gives way to a later one. */
  let token = 0;
  let loaded = '';

  function pause() {
    token += 1;
    try {
      player.pause();
    } catch {}
  }

  function unload() {
    pause();
    loaded = '';
    try {
      player.unload();
    } catch {}
  }

  async function toggle(uri: string) {
    if (player.status().playing) return pause();
    const mine = ++token;
    const wanted = () => token === mine && mayPlay();
    try {
      pauseVoicePlayback(pause);
      await toPlayback();
      if (!wanted()) return;
      const { duration, currentTime, finished } = player.status();
      if (loaded !== uri) {
        player.load(uri);
        loaded = uri;
      } else if (finished || (duration > 0 && currentTime >= duration - 0.05)) {
        await player.seekTo(0);
      }
      if (wanted()) player.play();
    } catch {
      loaded = '';
      if (token === mine) onFailure();
    }
  }

  return { toggle, pause, unload };
}
