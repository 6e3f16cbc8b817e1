import { useEffect, useState, useSyncExternalStore } from 'react';
import { keepAwake } from './keepAwake';
import { openSound } from './sound';
import type { OpenSound, PlayerStatus, SoundSource } from './soundTypes';

const EMPTY: PlayerStatus = {
  loaded: false,
  playing: false,
  currentTime: 0,
  duration: 0,
  finished: false,
  failed: false,
};

export type SoundPlayer = ReturnType<typeof createSoundPlayer>;

/**
 * Plays one sound at a time. While none is loaded, `play`, `pause` and `seekTo` do nothing.
 *
 * @param interval milliseconds between two statuses while it plays
 */
export function createSoundPlayer(interval: number) {
  const listeners = new Set<(status: PlayerStatus) => void>();
  let sound: OpenSound | null = null;
  let status = EMPTY;
  let rate = 1;
  let letSleep: (() => void) | undefined;

  function report(change: Partial<PlayerStatus>) {
    const names = Object.keys(change) as (keyof PlayerStatus)[];
    if (names.every((name) => change[name] === status[name])) return;
    status = { ...status, ...change };
    if (status.playing) letSleep ??= keepAwake();
    else letSleep = void letSleep?.();
    for (const listener of [...listeners]) listener(status);
  }
  function unload() {
    const closing = sound;
    sound = null;
    closing?.close();
    report(EMPTY);
  }

  return {
    status: () => status,
    watch(listener: (status: PlayerStatus) => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** Puts another sound in the place of the last one. The caller can `play` it at once, while it still loads. */
    load(source: SoundSource) {
      unload();
      sound = openSound(source, { interval, report });
      if (rate !== 1) sound.setRate(rate);
    },
    unload,
    play: () => sound?.play(),
    pause: () => sound?.pause(),
    seekTo: async (seconds: number) => sound?.seekTo(seconds),
    /** Also holds for the sounds that are loaded later. */
    setRate(next: number) {
      rate = next;
      sound?.setRate(rate);
    },
  };
}

/** A player that lives as long as the component. While rendering, read `status`; anywhere else, `player.status()`. */
export function useSoundPlayer(interval = 200): { player: SoundPlayer; status: PlayerStatus } {
  const [player] = useState(() => createSoundPlayer(interval));
  useEffect(() => player.unload, [player]);
  return { player, status: useSyncExternalStore(player.watch, player.status) };
}
