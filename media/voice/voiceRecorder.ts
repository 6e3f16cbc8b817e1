import { useState, useSyncExternalStore } from 'react';
import { keepAwake } from '@/platform/sound/keepAwake';
import { microphonePermission, openMicrophone } from '@/platform/sound/sound';
import type { OpenMicrophone, RecordedSound, RecordingOptions } from '@/platform/sound/soundTypes';

export const VOICE_SAMPLE_RATE = 32000;
export const VOICE_CHANNELS = 1;
export const VOICE_BIT_RATE = 48000;

export const VOICE_RECORDING_OPTIONS: RecordingOptions = {
  extension: '.m4a',
  sampleRate: VOICE_SAMPLE_RATE,
  numberOfChannels: VOICE_CHANNELS,
  bitRate: VOICE_BIT_RATE,
  android: { outputFormat: 'mpeg4', audioEncoder: 'aac' },
};

export async function ensureRecordingPermission(): Promise<{ granted: boolean; asked: boolean }> {
  if ((await microphonePermission.current()).granted) return { granted: true, asked: false };
  return { granted: (await microphonePermission.request()).granted, asked: true };
}

export type RecorderStatus = { durationMillis: number };
export type VoiceRecorder = ReturnType<typeof createVoiceRecorder>;

/** Holds the microphone from `prepare` until `stop`. So whoever calls `prepare` must also call `stop`. */
export function createVoiceRecorder(interval: number) {
  const listeners = new Set<() => void>();
  let microphone: OpenMicrophone | null = null;
  let status: RecorderStatus = { durationMillis: 0 };
  let ticks: ReturnType<typeof setInterval> | undefined;
  let letSleep = () => {};

  const durationMillis = () => microphone?.durationMillis() ?? 0;
  function refresh() {
    status = { durationMillis: durationMillis() };
    for (const listener of [...listeners]) listener();
  }

  return {
    /** Renewed every `interval` milliseconds while it records. */
    status: () => status,
    watch(listener: () => void): () => void {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    /** The exact length of the recording at this moment, while that in `status` may be a little old. */
    durationMillis,
    /** @param onLost called when the system takes the microphone away. Even then, `stop` has to be called */
    async prepare(onLost: () => void) {
      microphone = await openMicrophone(VOICE_RECORDING_OPTIONS, onLost);
      refresh();
    },
    record() {
      if (!microphone) throw new Error('The recorder is not prepared');
      microphone.record();
      ticks = setInterval(refresh, interval);
      letSleep = keepAwake();
    },
    /**
     * Ends the recording and gives its file, or null when there is none. The file's type depends on the device:
     * browsers record in other formats.
     */
    async stop(): Promise<RecordedSound | null> {
      const stopping = microphone;
      microphone = null;
      clearInterval(ticks);
      letSleep();
      return stopping ? stopping.stop() : null;
    },
  };
}

/** @param interval milliseconds between two statuses while it records */
export function useVoiceRecorder(interval = 150): { recorder: VoiceRecorder; status: RecorderStatus } {
  const [recorder] = useState(() => createVoiceRecorder(interval));
  return { recorder, status: useSyncExternalStore(recorder.watch, recorder.status) };
}
