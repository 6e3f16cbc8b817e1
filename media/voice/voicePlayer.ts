import { createWatchedState } from '@/domain/base/watchedState';
import { watchLifecycle } from '@/platform/running/lifecycle';
import type { SoundPlayer } from '@/platform/sound/soundPlayer';
import { pauseVoicePlayback, registerVoicePlayback } from './voicePlayback';

export type VoicePlayerServices = {
  player: SoundPlayer;
  setAudioSession(mode: 'playback'): Promise<void>;
  chatFilePreviewUri(uri: string): Promise<string>;
};

/** The `id` stays the same when the upload gives the voice another `uri`. */
export type PlayedVoice = { id: string; uri: string; seconds: number };

/** What is known of one voice. Its times are in seconds, as the player tells them. */
export type VoiceView = {
  playing: boolean;
  finished: boolean;
  currentTime: number;
  duration: number;
  rate: number;
  busy: boolean;
  error: string;
};

export const UNHEARD: VoiceView = {
  playing: false,
  finished: false,
  currentTime: 0,
  duration: 0,
  rate: 1,
  busy: false,
  error: '',
};

const UNAVAILABLE = 'Запись недоступна. Попробуй ещё раз.';

/** How far a recording was played. Until the player knows its `duration`, the length stored with it counts: `seconds`. */
export function voiceProgress(heard: Pick<VoiceView, 'currentTime' | 'duration'>, seconds: number) {
  const duration = [heard.duration, seconds].find((length) => Number.isFinite(length) && length > 0) ?? 0;
  const position = Math.max(0, Math.min(duration, heard.currentTime || 0));
  return { duration, position, fraction: duration > 0 ? position / duration : 0 };
}

export type VoicePlayer = ReturnType<typeof createVoicePlayer>;

/**
 * Plays the voices of a list, one at a time. A voice goes on when its row is scrolled out of sight and unmounted. It is
 * loaded only when somebody plays it.
 */
export function createVoicePlayer(services: VoicePlayerServices, isActive: () => boolean) {
  const { player } = services;
  /** What is known of each voice, by its id. A stopped voice goes on from its `currentTime` when it is played again. */
  const view = createWatchedState<Record<string, VoiceView>>({});
  /** Raised by every start and every stop, so that an earlier start that is still loading its voice gives up. */
  let generation = 0;
  let loaded: PlayedVoice | undefined;
  let starting: PlayedVoice | undefined;

  const heard = (id: string): VoiceView => view.get()[id] ?? UNHEARD;
  const note = ({ id }: PlayedVoice, changes: Partial<VoiceView>) =>
    view.change({ [id]: { ...heard(id), ...changes } });

  function stop(): void {
    generation += 1;
    quietly(player.pause);
    if (starting) note(starting, { busy: false });
    starting = undefined;
  }

  function unload(): void {
    if (loaded) note(loaded, { playing: false });
    loaded = undefined;
    quietly(player.unload);
  }

  function fail(voice: PlayedVoice): void {
    stop();
    unload();
    note(voice, { error: UNAVAILABLE });
  }

  async function start(voice: PlayedVoice, counts: () => boolean): Promise<void> {
    await services.setAudioSession('playback');
    if (!counts()) return;
    const { finished, rate, ...left } = heard(voice.id);
    const { duration, position } = voiceProgress(left, voice.seconds);
    const from = finished || duration - position <= 0.1 ? 0 : position;
    if (loaded?.id !== voice.id) {
      const source = await services.chatFilePreviewUri(voice.uri);
      if (!counts()) return;
      if (!source) throw new Error('The recording is gone');
      unload();
      loaded = voice;
      player.load(source);
    }
    if (player.status().currentTime !== from) {
      await player.seekTo(from);
      if (!counts()) return;
    }
    player.setRate(rate);
    player.play();
  }

  return {
    view,
    stop,

    /**
     * Keeps `view` up to date, and stops the voice when another one begins or the person leaves the application. The
     * returned function ends that, and stops the voice too.
     */
    open(): () => void {
      const ends = [
        registerVoicePlayback(stop),
        watchLifecycle((state) => state !== 'active' && stop()),
        player.watch(({ failed, playing, finished, currentTime, duration }) => {
          if (!loaded) return;
          if (failed) fail(loaded);
          else note(loaded, { playing, finished, currentTime, duration });
        }),
      ];
      return () => {
        for (const end of ends) end();
        stop();
        unload();
      };
    },

    /** The voice that is loaded or being loaded, also when it is paused. */
    current: () => starting ?? loaded,

    /** To be called when the message of the current voice has been deleted. */
    drop(): void {
      stop();
      unload();
    },

    async toggle(voice: PlayedVoice): Promise<void> {
      if (!isActive()) return;
      const { playing, busy } = heard(voice.id);
      stop();
      if (playing || busy) return;
      pauseVoicePlayback(stop);
      const own = ++generation;
      const counts = () => own === generation && isActive();
      starting = voice;
      note(voice, { busy: true, error: '' });
      try {
        await start(voice, counts);
        if (own !== generation) return;
        starting = undefined;
        note(voice, { busy: false });
      } catch {
        if (own === generation) fail(voice);
      }
    },

    async seek(voice: PlayedVoice, seconds: number): Promise<void> {
      const { duration } = heard(voice.id);
      if (!isActive() || !duration || !Number.isFinite(seconds)) return;
      const place = Math.max(0, Math.min(duration, seconds));
      note(voice, { error: '' });
      // Another voice is in the player. This one begins at `place` when it is played again.
      if (loaded?.id !== voice.id) return note(voice, { currentTime: place, finished: false });
      try {
        await player.seekTo(place);
      } catch {
        if (loaded?.id === voice.id) note(voice, { error: 'Не удалось перемотать запись.' });
      }
    },

    nextRate(voice: PlayedVoice): void {
      const before = heard(voice.id).rate;
      const rate = before === 2 ? 1 : before + 0.5;
      note(voice, { rate });
      if (loaded?.id === voice.id) quietly(() => player.setRate(rate));
    },
  };
}

function quietly(work: () => void): void {
  try {
    work();
  } catch {
    // The system may have taken the sound player away. The next attempt to play a voice then fails and shows the error.
  }
}
